#include "apps/gallery/GalleryPages.h"

#include "apps/gallery/StagePages.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/UserInterface.h"
#include "engine/world/World.h"
#include "framework/FrameworkClasses.h"
#include "framework/core/modules/Core.h"
#include "framework/core/modules/ReflectionHelpers.h"
#include "framework/ui/input/InputModule.h"
#include "framework/ui/navigation/UINavigation.h"
#include "framework/ui/widgets/ScreenModule.h"

namespace Gallery {

using namespace Engine;

// --- Pages

void PageSwitch::OnCreate() {
    for (size_t i = 0; i < _tabs.size(); ++i) {
        _tabs[i]->OnValueChanged.Add([this, i](bool isOn) {
            if (isOn) Show(i);
        });
    }
}

void PageSwitch::Show(size_t page) {
    for (size_t i = 0; i < _pages.size(); ++i) _pages[i]->SetActive(i == page);
    _tabs[page]->SetIsOn(true);
}

void PageSwitch::Leave() {
    GetWorld().Application.Quit();
}

// --- Controls

void ActionLog::OnStart() {
    for (Button* button : Owner().GetAllInChildren<Button>()) {
        button->OnClick().Add([this, button] { Tell("Clicked " + button->Owner().Name()); });
    }
    for (Toggle* toggle : Owner().GetAllInChildren<Toggle>()) {
        toggle->OnValueChanged.Add(
            [this, toggle](bool isOn) { Tell("Switched " + toggle->Owner().Name() + (isOn ? " on" : " off")); });
    }
    for (Slider* slider : Owner().GetAllInChildren<Slider>()) {
        slider->OnValueChanged.Add([this, slider](float) { Tell("Moved " + slider->Owner().Name()); });
    }
    for (Dropdown* dropdown : Owner().GetAllInChildren<Dropdown>()) {
        dropdown->OnValueChanged.Add(
            [this, dropdown](int value) { Tell("Chose " + dropdown->Options()[static_cast<size_t>(value)]); });
    }
    for (InputField* field : Owner().GetAllInChildren<InputField>()) {
        field->OnValueChanged.Add([this](const std::string& text) { Tell("Typed " + text); });
        field->OnSubmitted.Add([this](const std::string& text) { Tell("Entered " + text); });
    }
}

void ActionLog::OnPointerClick(const PointerEvent& event) {
    Text* const text = event.Over.Object ? event.Over.Object->Get<Text>() : nullptr;
    const std::string* const link = text ? text->LinkAt(event.Over.Local) : nullptr;
    if (link) Tell("Followed the link " + *link);
}

void ActionLog::Tell(const std::string& text) {
    _text->SetText(text);
}

void HeldDown::OnEnable() {
    auto* const selectable = Get<Selectable>();
    if (!selectable) return;
    selectable->OnPointerEnter({});
    selectable->OnPointerDown({});
}

// --- Collection

void CreatureCell::OnUpdateContent(const Ostrels::GridViewItemData& itemData) {
    SelectableUIElement::OnUpdateContent(itemData);
    const auto number = static_cast<size_t>(*itemData.As<int>());
    const size_t kind = number * 5 % _pictures.size();
    _sky->SetColor(_colors[kind]);
    SetPortrait(_pictures[kind]);
    SetText(std::to_string(number + 1));
    // Some are not the player's yet.
    SetInteractable(number % 9 != 7);
}

void CollectionPage::MonoAwake() {
    SetOnSelectAction(
        [this](const CreatureCell& cell) { _selection->SetText("Chosen: No. " + std::to_string(cell.Index() + 1)); });
    BaseGridController::MonoAwake();
}

std::optional<std::vector<std::any>> CollectionPage::GetGridElements() {
    std::vector<std::any> numbers;
    for (int i = 0; i < Count; ++i) numbers.emplace_back(i);
    return numbers;
}

void NewsCell::OnUpdateContent(const Ostrels::ScrollViewItemData& itemData) {
    _text->SetText(*itemData.As<std::string>());
}

void NewsList::MonoAwake() {
    std::vector<std::string> news;
    for (int day = 1; day <= 500; ++day) news.push_back("Day " + std::to_string(day) + " in the valley");
    _list->SetContent<std::string, NewsCell>(news, _cell);
}

// --- Cards in the hand

void CardHand::MonoAwake() {
    for (Ostrels::UIDragButton* card : Owner().GetAllInChildren<Ostrels::UIDragButton>()) {
        card->SetManager(this);
        const std::string name = card->Owner().Name();
        const auto tell = [this, name](const char* what) {
            return [this, text = what + name](const Touch&) { _told->SetText(text); };
        };
        card->OnClickEvent.Add(tell("Tapped "));
        card->OnDragStartEvent.Add(tell("Dragging "));
        card->OnDragEndEvent.Add([this, card, home = card->Owner().AnchoredPosition(), name](const Touch&) {
            _told->SetText("Let go of " + name);
            Ostrels::TweenExt::Run(Tween::AnchoredPosition(&card->Owner(), home, 0.25f)->SetEase(Ease::OutCubic), card,
                                   Ostrels::UpdateMode::Any);
        });
    }
}

void NotchSwitch::Switch() {
    Screen& screen = GetWorld().Screen;
    const glm::vec2 size(screen.Size);
    const float notch = _notch->IsActiveSelf() ? 0 : size.x * 0.045f;
    screen.SafeArea = {notch, 0, size.x - 2 * notch, size.y};
    _notch->SetActive(notch > 0);
}

// --- Pop-up

void PopupOpener::Open() {
    if (_tween) _tween->Kill();
    _popup->Owner().SetActive(true);
    _popup->SetAlpha(0);
    _panel->SetLocalScale({0.8f, 0.8f, 1});
    const auto opening = Sequence::Make();
    opening->Append(Tween::To(_popup.Get(), &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, 1.0f, 0.15f));
    opening->Join(Tween::Scale(_panel.Get(), glm::vec3(1), 0.3f)->SetEase(Ease::OutBack));
    _tween = opening;
}

void PopupOpener::Close() {
    if (_tween) _tween->Kill();
    _tween = Tween::To(_popup.Get(), &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, 0.0f, 0.12f);
    _tween->OnComplete([popup = _popup] {
        if (popup) popup->Owner().SetActive(false);
    });
}

void PopupOpener::OnUpdate(float deltaTime) {
    if (_tween) _tween->Advance(deltaTime);
}

// --- Drag and drop

void DragToken::OnDragBegin(const PointerEvent&) {
    if (_tween) _tween->Kill();
    _home = Owner().Parent();
    // On top of everything while it is on its way, and out of the way of what it is dropped on.
    Owner().SetParent(&Owner().GetInParents<Canvas>()->Owner(), Keep::World);
    Owner().Get<CanvasGroup>()->SetBlocksRaycasts(false);
    _tween = Tween::Scale(&Owner(), glm::vec3(1.15f, 1.15f, 1), 0.1f);
}

void DragToken::OnDrag(const PointerEvent& event) {
    Owner().SetPosition(Owner().Position() + glm::vec3(event.Delta, 0));
}

void DragToken::OnDragEnd(const PointerEvent&) {
    Owner().Get<CanvasGroup>()->SetBlocksRaycasts(true);
    if (Owner().Parent()->Get<DropSlot>() == nullptr && _home) MoveInto(*_home);
}

void DragToken::MoveInto(SceneObject& slot) {
    if (_tween) _tween->Kill();
    Owner().SetParent(&slot, Keep::World);
    const auto landing = Sequence::Make();
    landing->Append(Tween::LocalPosition(&Owner(), glm::vec3(0), 0.2f)->SetEase(Ease::OutCubic));
    landing->Join(Tween::Scale(&Owner(), glm::vec3(1), 0.25f)->SetEase(Ease::OutBack));
    _tween = landing;
}

void DragToken::TradeInto(SceneObject& slot) {
    if (DragToken* const other = slot.GetInChildren<DragToken>(); other && _home) other->MoveInto(*_home);
    MoveInto(slot);
}

void DragToken::OnUpdate(float deltaTime) {
    if (_tween) _tween->Advance(deltaTime);
}

void DropSlot::OnDrop(const PointerEvent& event) {
    DragToken* const token = event.Dragged ? event.Dragged->Get<DragToken>() : nullptr;
    if (token) token->TradeInto(Owner());
}

void AddGalleryClasses(World& world) {
    ClassTable& classes = world.Classes();
    Ostrels::RegisterFrameworkConfigurations(classes);
    Ostrels::RegisterFrameworkComponents(world);
    classes.Add<PageSwitch>();
    classes.Add<ActionLog>();
    classes.Add<HeldDown>();
    classes.Add<CreatureCell>();
    classes.Add<CollectionPage>();
    classes.Add<NewsCell>();
    classes.Add<NewsList>();
    classes.Add<CardHand>();
    classes.Add<NotchSwitch>();
    classes.Add<PopupOpener>();
    classes.Add<DragToken>();
    classes.Add<DropSlot>();
    AddStagePages(world);
}

SceneObject* OpenGallery(World& world) {
    using namespace Ostrels;
    RegisterCoreClasses();
    ReflectionHelpers::Register<InputModule, IModule>();
    ReflectionHelpers::Register<ScreenModule, IModule>();
    Core::StaticInitialize(world);
    // It keeps the groups of buttons. There is no graph here that it could load, so it is not started.
    Core::Modules()->AddModule(std::make_unique<UINavigation>(), true);
    if (SceneObject* const input = world.Instantiate("Input/InputManager")) {
        world.Ui->Events.SetInputOverride(input->Get<BaseInputOverride>());
    }
    return world.Instantiate("gallery/gallery");
}

}  // namespace Gallery
