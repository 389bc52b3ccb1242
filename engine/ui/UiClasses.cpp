/*
 * Makes the toolkit known to a world: its component classes by type, short names for common ones,
 * and symbols that turn a name into a JSON value. InstallUserInterface calls both functions once,
 * before it creates the toolkit.
 */
#include "engine/ui/UiClasses.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Spinner.h"
#include "engine/ui/VirtualGrid.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/ClassTable.h"
#include "engine/world/SceneCamera.h"
#include "engine/world/VirtualCamera.h"

namespace Engine {

// The cameras are added here too, along with the canvases they show.
void AddUiClasses(ClassTable& classes) {
    classes.Add<SceneCamera>();
    classes.Add<CameraBrain>();
    classes.Add<VirtualCamera>();
    classes.Add<CameraNoise>();
    classes.Add<Canvas>();
    classes.Add<CanvasScaler>();
    classes.Add<CanvasGroup>();
    classes.Add<ClipMask>();
    classes.Add<Image>();
    classes.Add<Text>();
    classes.Add<LayoutElement>();
    classes.Add<ContentSizeFitter>();
    classes.Add<RowLayout>();
    classes.Add<ColumnLayout>();
    classes.Add<GridLayout>();
    classes.Add<Selectable>();
    classes.Add<Button>();
    classes.Add<Toggle>();
    classes.Add<ToggleGroup>();
    classes.Add<Slider>();
    classes.Add<ScrollBar>();
    classes.Add<ScrollArea>();
    classes.Add<VirtualGrid>();
    classes.Add<Dropdown>();
    classes.Add<InputField>();
    classes.Add<Spinner>();

    // Class and field are given as strings, so renaming either means changing it here as well; the
    // compiler won't notice. "sprite" and "fill" both lead to Image, but to different fields.
    classes.AddShorthand("text", "Text", "_text");
    classes.AddShorthand("sprite", "Image", "_sprite");
    classes.AddShorthand("fill", "Image", "_color");
    classes.AddShorthand("row", "RowLayout");
    classes.AddShorthand("column", "ColumnLayout");
    classes.AddShorthand("grid", "GridLayout");
    classes.AddShorthand("layout", "LayoutElement");
}

void AddUiSymbols(AssetCatalogue& assets) {
    // Without a translation a term stands for itself.
    assets.AddSymbols("term", [](std::string_view name, Common::JsonNode& value) {
        value = name;
        return true;
    });
    assets.AddSymbols("type", [](std::string_view name, Common::JsonNode& value) {
        float size = 0;
        // An unknown name returns false and leaves the value as it was; a known one is replaced by
        // its size as a number.
        if (!TypeScale::TryFind(name, size)) return false;
        value = size;
        return true;
    });
}

}  // namespace Engine
