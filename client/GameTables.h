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
class ElementTypeTable : public DictionaryTableAsset {
    ENGINE_CLASS(ElementTypeTable, DictionaryTableAsset) {}
};
class ItemKeyTable : public DictionaryTableAsset {
    ENGINE_CLASS(ItemKeyTable, DictionaryTableAsset) {}
};
class ItemTypeTable : public DictionaryTableAsset {
    ENGINE_CLASS(ItemTypeTable, DictionaryTableAsset) {}
};
class SkillTargetTable : public DictionaryTableAsset {
    ENGINE_CLASS(SkillTargetTable, DictionaryTableAsset) {}
};
class SkillTypeTable : public DictionaryTableAsset {
    ENGINE_CLASS(SkillTypeTable, DictionaryTableAsset) {}
};
class TierTable : public DictionaryTableAsset {
    ENGINE_CLASS(TierTable, DictionaryTableAsset) {}
};
class TrainingTypeTable : public DictionaryTableAsset {
    ENGINE_CLASS(TrainingTypeTable, DictionaryTableAsset) {}
};

}  // namespace Ostrels
