/*
 * Declares the cell that draws one entry of the battle pass track. BattlePassStepsUI fills the
 * grid with BattlePassStepPtr elements, and a cell hands its stored element back through GetData,
 * which is how BattlePassUI learns what was chosen. Regular steps, repeatable ones and the mark
 * between them share this one class, so that a single grid can hold them all in one row.
 */
#pragma once
#include "client/state/user/UserBattlePass.h"
#include "client/widgets/Bars.h"
#include "framework/ui/widgets/SelectableUIElement.h"

namespace Ostrels {

/// A step that keeps its pass.
using BattlePassStepPtr = std::shared_ptr<const UserBattlePassStep>;

/// One reward on the track of a battle pass, or the mark before those that can be earned again and again.
class BattlePassStepUI : public SelectableUIElement {
    ENGINE_CLASS(BattlePassStepUI, SelectableUIElement) {
        FIELD(_level, Engine::Required);
        FIELD(_freeTextContainer, Engine::Required);
        FIELD(_claimedTextContainer, Engine::Required);
        FIELD(_claimableMark);
        FIELD(_progress, Engine::Required);
        FIELD(_progressFill, Engine::Required);
        FIELD(_content, Engine::Required);
        FIELD(_frame, Engine::Required);
        FIELD(_levelContainer, Engine::Required);
        FIELD(_currencyQty, Engine::Required);
        FIELD(_repeatableIcon, Engine::Required);
        FIELD(_selectedContainer, Engine::Required);
        FIELD(_selectedScale);
        FIELD(_selectedAnimDuration);
        FIELD(_premiumFrame);
        FIELD(_freeFrame);
        FIELD(_premiumLockedFrame);
        FIELD(_premiumBar);
        FIELD(_freeBar);
        FIELD(_emptyLevel);
        FIELD(_premiumCompletedLevel);
        FIELD(_freeCompletedLevel);
    }

public:
    /// The package id of the mark.
    static constexpr const char* Marker = "repeat";

    /// Null for the mark, and without an element.
    const UserBattlePassStep* Step() const;
    // Returns a copy of the std::any, not the bare step. The select handler in BattlePassUI casts
    // it to exactly BattlePassStepPtr, so a change of the element type has to be made in both
    // places and in GetGridElements.
    std::any GetData() override { return _itemData.Data; }
    void UpdatePremiumState(const UserBattlePassStep& step);
    void UpdateRepeatableState(const UserBattlePassStep& step);

    void MonoAwake() override;
    void MonoDestroy() override;

protected:
    void OnUpdateContent(const GridViewItemData& itemData) override;
    void OnSelected(bool selected) override;

private:
    bool IsRepeatable(const UserBattlePassStep& step) const;
    void ShowAsMarker(bool isMarker);
    void ShowReward(const UserBattlePassStep& step);
    void ShowState(const UserBattlePassStep& step, bool isFree);

    Engine::Ref<Engine::Text> _level;
    Engine::Ref<Engine::SceneObject> _freeTextContainer, _claimedTextContainer, _claimableMark;
    Engine::Ref<BarUI> _progress;
    Engine::Ref<Engine::Image> _progressFill;
    Engine::Ref<Engine::SceneObject> _content;
    Engine::Ref<Engine::Image> _frame, _levelContainer;
    Engine::Ref<Engine::Text> _currencyQty;
    Engine::Ref<Engine::SceneObject> _repeatableIcon, _selectedContainer;
    // Both names also stand in the FIELD list above, so renaming one means changing it there too.
    float _selectedScale = 1.1f, _selectedAnimDuration = 0.2f;
    Engine::SpriteRef _premiumFrame, _freeFrame, _premiumLockedFrame, _premiumBar, _freeBar;
    Engine::SpriteRef _emptyLevel, _premiumCompletedLevel, _freeCompletedLevel;

    // The element inside shares ownership of its pass, so a step read from here stays valid for as
    // long as the cell keeps this data, even after the screen has moved on to a newer pass.
    GridViewItemData _itemData;
    Engine::TweenRef _tweener;
    Engine::Subscription _unlockListener, _claimListener;
};

}  // namespace Ostrels
