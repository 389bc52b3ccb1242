#pragma once

namespace Engine {

class AssetCatalogue;
class ClassTable;

/// The toolkit's components, and the short forms "text", "sprite", "fill", "row", "column", "grid" and "layout".
void AddUiClasses(ClassTable& classes);
/// "type:Title" and the other sizes of type.
void AddUiSymbols(AssetCatalogue& assets);

}  // namespace Engine
