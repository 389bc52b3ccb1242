// Reads the text of a template.
//
// A template file is its root object. An object may have:
//     "id"                     by which fields refer to it ("#id"; "#offer/title" reaches into a used template)
//     "name", "tag", "active"  without a name it is called by its id, used template or class
//     "use", "with"            starts from another template; "with" fills its "params", which it writes as "$param"
//     "style"                  starts from an entry of the template "styles"
//     "class", "set"           a component and its fields; "Image": {...} does the same in one go, any number of times
//     "rect"                   "stretch", or [x, y, width, height] from the middle of the parent
//     "anchor"                 "top-left", "top", "center", "stretch", "stretch-top" ... or [minX, minY, maxX, maxY]
//     "pivot", "pos", "size"   by default the pivot follows the anchor
//     "margin"                 distance from the anchors: one number or [left, bottom, right, top]
//     "rotation", "scale"      degrees about z or [x, y, z]; one number or [x, y, z]
//     "plain"                  true: no rectangle, for things in the world; what is below it is plain too
//     "prototype"              true: only there to be copied through a Prototype field
//     "slot"                   true: the "kids" that a user of this template adds come here
//     "kids"                   the objects below it
//     "standsFor"              in a library template: the class that first templates of a screen use it for, with that
//                              class or one derived from it as its parameter "class"
// and the short forms that libraries add to the class table ("text", "sprite", "row", "column" ...).
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/world/AssetCatalogue.h"
#include "engine/world/Template.h"

namespace Engine {

/// Null when anything is wrong with it; `problems` then tells each mistake as "place: reason".
std::shared_ptr<const Template> CompileTemplate(const std::string& name, const Common::JsonNode& root,
                                                AssetCatalogue& catalogue, std::vector<std::string>& problems);

/// Reads the fields of a configuration: an asset that is a plain record.
bool CompileRecord(const ClassInfo& info, const Common::JsonNode& values, AssetCatalogue& catalogue, void* record,
                   std::vector<std::string>& problems);

/// The same for values that are bound later, to any number of instances that belong to no template.
bool CompileValues(const ClassInfo& info, const Common::JsonNode& values, AssetCatalogue& catalogue,
                   std::vector<BoundField>& fields, std::vector<std::string>& problems);

}  // namespace Engine
