// Names for the numbers that authors pick in templates and configurations. Each table is a configuration of its own
// type.
#pragma once
#include "framework/core/assets/DictionaryTableAsset.h"

namespace Ostrels {

/// What a timeline announces.
class EventTypeTable : public DictionaryTableAsset {
    ENGINE_CLASS(EventTypeTable, DictionaryTableAsset) {}
};
class SkeletonAnimationTypeTable : public DictionaryTableAsset {
    ENGINE_CLASS(SkeletonAnimationTypeTable, DictionaryTableAsset) {}
};
/// Places on a creature or on the field.
class TransformReferenceTable : public DictionaryTableAsset {
    ENGINE_CLASS(TransformReferenceTable, DictionaryTableAsset) {}
};
class WaitEventTable : public DictionaryTableAsset {
    ENGINE_CLASS(WaitEventTable, DictionaryTableAsset) {}
};
/// Keys of elements, as the game data has them.
class ElementTypes : public DictionaryTableAsset {
    ENGINE_CLASS(ElementTypes, DictionaryTableAsset) {}
};
/// Keys of items, for screens that show one of them.
class ItemKeys : public DictionaryTableAsset {
    ENGINE_CLASS(ItemKeys, DictionaryTableAsset) {}
};
/// Categories of items.
class ItemTypes : public DictionaryTableAsset {
    ENGINE_CLASS(ItemTypes, DictionaryTableAsset) {}
};
class SkillTargets : public DictionaryTableAsset {
    ENGINE_CLASS(SkillTargets, DictionaryTableAsset) {}
};
class SkillTypes : public DictionaryTableAsset {
    ENGINE_CLASS(SkillTypes, DictionaryTableAsset) {}
};
class Tiers : public DictionaryTableAsset {
    ENGINE_CLASS(Tiers, DictionaryTableAsset) {}
};
class TrainingTypes : public DictionaryTableAsset {
    ENGINE_CLASS(TrainingTypes, DictionaryTableAsset) {}
};

}  // namespace Ostrels
