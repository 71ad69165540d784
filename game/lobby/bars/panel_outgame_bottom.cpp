/*
 * Runs the lobby's tab menu. Clicks and InitButton both lead to Select, which records the new and
 * the previous tab, swaps their screens and then lets SelectedButton animate the bar.
 * SpreadButtons computes the button positions in DodgeX, which the lines and the sliding buttons
 * read afterwards, so it has to run first. The badges are separate: they are set on waking and
 * again whenever the managers' events report a change.
 */
#include "game/lobby/bars/panel_outgame_bottom.h"

#include <algorithm>

#include "core/text.h"
#include "game/foundation/frame_routines.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/equipment_manager.h"
#include "game/managers/state/friend_manager.h"
#include "game/managers/state/gift_box_manager.h"
#include "game/managers/state/rank_manager.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "ui/touch_area.h"
#include "ui/tween.h"

COMPONENT(PanelOutgameBottom, UIPopupPanel)

static constexpr float LINE_ALPHA = 64 / 255.f;

void PanelOutgameBottom::OnWake() {
    for (const UIMenuButton& button : m_buttons) Clicked(button.Trans).Set(this, &PanelOutgameBottom::OnClickButton);
    // The resting height, from which Move measures its offsets.
    if (m_transMenu) m_orgMenuPosY = m_transMenu->LocalPosition().y;
    SetSocialBadge();
    SetEquipBadge();
}

void PanelOutgameBottom::OnEnable() {
    QueltoNetwork& network = QueltoNetwork::Instance();
    for (Event<>* event : {&network.OnNotifySocialFriendInfo, &network.OnNotifySocialGiftInfo,
                           &network.OnSendSocialGiftAck, &network.OnRecvAndSendSocialGiftAck})
        Listen(*event, &PanelOutgameBottom::SetSocialBadge);
    Listen(EquipmentManager::Instance().OnNotifyEquipInfoEvent, &PanelOutgameBottom::SetEquipBadge);
}

void PanelOutgameBottom::OnIn(bool) {
    if (objRankState.empty()) return;
    using State = RankManager::RankStateType;
    const State state = RankManager::Instance().State();
    // The state's number is the index of its object. A state without an object hides them all.
    for (size_t i = 0; i < objRankState.size(); ++i) Show(objRankState[i], int(i) == int(state));
    if (!aniArrow) return;
    if (state == State::PROMOTION || state == State::DEMOTION)
        aniArrow->Play(state == State::PROMOTION ? "MainMenuRankUp" : "MainMenuRankDown");
    else
        aniArrow->Stop();
}

// -- selecting a tab

void PanelOutgameBottom::OnClickButton(Ref<Object> button) {
    UIPopupPanelManager::Instance().ClosePopup();  // an item's card, the only popup that doesn't cover the menu
    const auto found = std::ranges::find(m_buttons, button, &UIMenuButton::Trans);
    // Clicking the selected tab only closes the popup.
    if (found != m_buttons.end() && !found->IsClicked) Select(int(found - m_buttons.begin()));
}

void PanelOutgameBottom::InitButton(int i, OpensScreen opensScreen) {
    // Select uses the index without testing it, so one outside the list is dropped here.
    if (i >= 0 && i < int(m_buttons.size())) Select(i, opensScreen);
}

void PanelOutgameBottom::Select(int i, bool opensScreen) {
    const eOutgameMenu menu = m_buttons[size_t(i)].Type;
    if (opensScreen && !PanelOf(menu)) return;  // without a screen the current tab stays open
    // Has to precede OpenPanel, which finds the screens to close and to open through these two
    // fields.
    m_preMenu = std::exchange(m_curMenu, menu);
    if (opensScreen) OpenPanel();
    // Comes last, so CurrentMenu and the screens have already changed when OnSelected and
    // OnUnSelected are called.
    SelectedButton(i);
}

void PanelOutgameBottom::OpenPanel() {
    // Null if the previous tab has no entry in `screens`; then there is nothing to close.
    if (Ref<UIPopupPanel> previousScreen = PanelOf(m_preMenu)) previousScreen->Out();
    UIPopupPanelManager::Play(PanelOf(m_curMenu));
}

Ref<UIPopupPanel> PanelOutgameBottom::PanelOf(eOutgameMenu menu) const {
    const auto found = screens.find(menu);
    return found == screens.end() ? Ref<UIPopupPanel>() : found->second();
}

// -- layout

static void Slide(const Ref<Object>& button, const char* clip, int x) {  // takes as long as the clip
    if (!button) return;
    const Ref<ClipPlayer> player = button->Get<ClipPlayer>();
    const Ref<ClipState> state = player ? player->State(clip) : Ref<ClipState>();
    const Vector3 at = button->LocalPosition();
    // Only x changes. Without a player or the clip, the duration is 0.
    TweenTo(button, state ? state->Length() : 0, {float(x), at.y, at.z});
}

static void PlayTabClip(const Ref<Object>& button, const char* clip) {
    if (button) Utility::Replay(button->Get<ClipPlayer>(), clip);
}

bool PanelOutgameBottom::SelectedButton(int index) {
    // The position arrays hold COUNT entries, whatever the length of `m_buttons`.
    if (index >= COUNT) return false;
    UIMenuButton& selectedButton = m_buttons[size_t(index)];
    // Selecting the same tab again plays no clips and calls no callbacks.
    if (selectedButton.IsClicked) return false;
    m_spBG->SetTint(selectedButton.color);
    SpreadButtons(index);
    PlaceLines(index);

    PlayTabClip(selectedButton.Trans, "MainMenuBtnOn");
    Slide(selectedButton.Trans, "MainMenuBtnOn", DodgeX[size_t(index)]);
    selectedButton.IsClicked = true;
    for (int i = 0; i < std::min(COUNT, int(m_buttons.size())); ++i) {
        if (i == index) continue;
        UIMenuButton& otherButton = m_buttons[size_t(i)];
        // Every other button slides, since all positions depend on which one is selected.
        Slide(otherButton.Trans, "MainMenuBtnOff", DodgeX[size_t(i)]);
        // Clears the flag and goes on only for the button that was selected until now, so a single
        // tab plays its closing clip and is reported as unselected.
        if (!std::exchange(otherButton.IsClicked, false)) continue;
        PlayTabClip(otherButton.Trans, "MainMenuBtnOff");
        OnUnSelected(i);
    }
    OnSelected(index);
    return true;
}

void PanelOutgameBottom::SpreadButtons(int index) {
    for (int i = 0; i < COUNT; ++i) {
        const int steps = std::abs(i - index), direction = i < index ? -1 : 1;
        // The gap beside the selected button is wider than the others. With button 1 selected at
        // -110, button 0 goes to -110 - 135 = -245, button 2 to 25, and button 3, two steps away,
        // to -110 + 135 + 110 = 135.
        const int distance = steps == 0 ? 0 : BasicGapX + DodgeGapX * (steps - 1);
        DodgeX[size_t(i)] = BasicX[size_t(index)] + direction * distance;
    }
}

// Moves the lines between the buttons. Hides those next to the selected button.
void PanelOutgameBottom::PlaceLines(int index) {
    for (int i = 0; i < int(sprLine.size()); ++i) {
        const Maybe<Sprite>& line = sprLine[size_t(i)];
        if (!line) continue;
        // Line i is to the right of button i, so the selected button's neighbours are the lines
        // `index` and `index - 1`.
        const bool isHidden = (i == index && index + 1 < COUNT) || i == index - 1;
        line->SetAlpha(isHidden ? 0 : LINE_ALPHA);
        const int steps = i - index;
        const int distance = steps >= 0 ? LineGapX + DodgeGapX * steps : DodgeGapX * (steps + 1) - LineGapX;
        const Vector3 at = line->Host()->LocalPosition();
        line->Host()->SetLocalPosition({float(DodgeX[size_t(index)] + distance), at.y, at.z});
    }
}

// -- badges

void PanelOutgameBottom::SetSocialBadge() {
    // Adds the gifts in the inbox to the friends who can be given one: 2 gifts and 3 friends show
    // 5.
    const size_t count =
        GiftBoxManager::Instance().GetInBox().size() + FriendManager::Instance().GiftableFriends().size();
    SocialBadge.SetActive(count > 0);
    SocialBadge.Text(std::to_string(count));
}

static void Write(const Ref<Object>& badge, const Maybe<Label>& label, int count) {
    Show(badge, count > 0);
    // At 0 the old number stays in the label, as the badge is hidden.
    if (count > 0) label->SetText(Format("{0:n0}", count));
}

void PanelOutgameBottom::SetEquipBadge() {
    const EquipmentManager& equipment = EquipmentManager::Instance();
    Write(objNewEquipBadge, labelNewEquipBadge, equipment.NewEquipCount());
    Write(objUpgradeEquipBadge, labelUpgradeEquipBadge, equipment.PossibleLvUpCount());
}

// -- moving the whole menu

void PanelOutgameBottom::Move(float downOffset) {
    if (!m_transMenu) return;
    const Vector3 at = m_transMenu->LocalPosition();
    // Measured from the stored height and not from the current one, so repeated calls don't add
    // up: Move(30) twice leaves the menu 30 lower, and Move(0) brings it back.
    m_transMenu->SetLocalPosition({at.x, m_orgMenuPosY - downOffset, at.z});
}

void PanelOutgameBottom::PlayIntro() { Start(Utility::CoPlayCallback(ani, "OutgameBottomIntro")); }
void PanelOutgameBottom::PlayOutro() { Start(Utility::CoPlayCallback(ani, "OutgameBottomOutro")); }
