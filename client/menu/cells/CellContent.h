#pragma once
#include "framework/services/Logger.h"
#include "framework/ui/widgets/SelectableUIElement.h"

namespace Ostrels::CellContent {

/// The element when the cell shall show one of that pointer type, else null.
template <class Pointer>
Pointer Read(const GridViewItemData& itemData) {
    const Pointer* const element = itemData.As<Pointer>();
    return element ? *element : Pointer();
}

inline void LogIncorrect(const GridViewItemData& itemData, const SelectableUIElement& cell) {
    Logger::LogError("Incorrect item data: '" + Engine::ReadableTypeName(itemData.Data.type()) + "'", &cell);
}

}  // namespace Ostrels::CellContent
