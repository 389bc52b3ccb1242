// What a field may ask while its authored value is read.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "common/json/JsonNode.h"
#include "engine/world/Field.h"
#include "engine/world/Prototype.h"

namespace Engine {

class ClassTable;

class FieldCompiler {
public:
    static constexpr uint32_t NotFound = UINT32_MAX;

    virtual ~FieldCompiler() = default;
    /// Notes why the value is refused, with the place where it stands. Returns an empty binding, to be handed on.
    virtual FieldBinding Fail(const std::string& reason) = 0;
    virtual const ClassTable& Classes() const = 0;

    /// The object called "#id", "#offer/title", or "#" for the one that holds the field. Fails by itself.
    virtual uint32_t FindNode(std::string_view reference) = 0;
    virtual uint32_t ComponentCount(uint32_t node) const = 0;
    virtual const ClassInfo& ComponentClass(uint32_t node, uint32_t component) const = 0;
    /// Null, after failing, when there is no such asset of that type.
    virtual std::shared_ptr<const void> FindAsset(std::string_view address, const AssetFieldType& type) = 0;
    /// Without a Source it is a node of this very template; Node is NotFound after failing.
    virtual PrototypeSource FindPrototype(std::string_view reference, const ReferenceFieldType& type) = 0;
    /// Replaces a symbol such as "tag:rewards" or "color:Accent" by its value. False when the text is none; a symbol
    /// that nobody knows fails by itself and gives null.
    virtual bool TrySymbol(std::string_view text, Common::JsonNode& value) = 0;

    /// Names the part being read, for as long as it lives.
    class Inside {
    public:
        Inside(FieldCompiler& compiler, std::string_view part) : _compiler(compiler) {
            _compiler._place.emplace_back(part);
        }
        ~Inside() { _compiler._place.pop_back(); }
        Inside(const Inside&) = delete;
        Inside& operator=(const Inside&) = delete;

    private:
        FieldCompiler& _compiler;
    };

protected:
    std::vector<std::string> _place;
};

struct BoundField {
    const FieldInfo* Field;
    FieldBinding Bind;
};

/// "a text", "a list" ... for messages.
const char* KindName(Common::JsonNode::Kind kind);
/// Reads one authored value into a field of a class, by name. False when it was refused.
bool CompileField(const ClassInfo& info, const std::string& name, const Common::JsonNode& value,
                  FieldCompiler& compiler, std::vector<BoundField>& fields);
/// False when a required field is missing among the values.
bool CheckRequired(const ClassInfo& info, const Common::JsonNode& values, FieldCompiler& compiler);
/// Reads all members of an authored object into the fields of a class. False when something was refused or a required
/// field is missing; all mistakes are noted, not only the first.
bool CompileFields(const ClassInfo& info, const Common::JsonNode& values, FieldCompiler& compiler,
                   std::vector<BoundField>& fields);

}  // namespace Engine
