// The lesson's steps. The player has no time limit.
#include "game/battle/tutorial/tutorial_manager.h"
#include "core/flag.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/panel_ingame_notify.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/game_manager.h"
#include "game/battle/input_controller.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/tutorial/panel_tutorial.h"
#include "game/battle/vehicle/collision_types.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/weapon.h"
#include "game/kit/highlight.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/state/account_manager.h"
#include "game/presentation/audio_manager.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "ui/texts.h"
#include "ui/widget.h"

using CommonDefine::eState, CommonDefine::eWeaponType;

// SubscribeToHits uses the indexes 0 to 2 of the enemy list, so at least three enemies are needed.
static constexpr int32_t ENEMY_COUNT = 4;  // the dummy, the opponent, and two that stay hidden

static GameManager& Battle() { return GameManager::Instance(); }
static CameraManager& MainCamera() { return CameraManager::Instance(); }
static InputController& TouchInput() { return InputController::Instance(); }
static void ReportProgress(EClientPos lessonPart) { QueltoNetwork::Instance().NotifyClientPosInfo(lessonPart); }
// A null player gives a null badge. Callers that use its members must test it, as BringOpponent
// does.
static Ref<UIIngameProfile> Badge(const Ref<NetworkPlayer>& player) {
    return player ? PanelIngameProfile::Instance().GetProfile(player->ID) : Ref<UIIngameProfile>();
}
static eWeaponType HeldWeaponType() { return Battle().m_weapon ? Battle().m_weapon->WeaponType() : eWeaponType{}; }
// Without a weapon this is false for every state, so a wait for a state simply goes on.
static bool IsWeaponInState(Weapon::State state) { return Battle().m_weapon && Battle().m_weapon->state() == state; }

// The enum's value is the index under which a step is saved, and PanelTutorial::SkipTutorial
// counts through the same numbers. Reordering the enum would mix up progress that is already
// saved.
bool TutorialManager::IsDone(Step step) { return AccountManager::Instance().CompletedTutorial(step); }
void TutorialManager::SaveStepDone(Step step) { AccountManager::Instance().SetTutorial(step, true); }

// Runs the steps one after another and skips those already saved. A player who has finished only
// the shooting, for example, starts with BringOpponent, then dodges and then fights with the axe.
Routine TutorialManager::TutorialStart() {
    co_await BeginFight(ENEMY_COUNT);
    if (!IsReady()) {  // a model didn't load: the player can repeat the lesson later
        UIPopupPanelManager::Instance().Ask(
            {.msg = Texts::Translate("CommonMsgError"), .type = NoticeType::ErrorCode, .okCallback = OpenLobby});
        co_return;
    }
    SubscribeToHits();
    ShowDisplay();
    if (!IsDone(SHOOTING)) co_await TeachShooting();
    TutorialOverlay()->DisableCheckPoint();
    // Depends on MELEE, not on DODGING, because the melee lesson needs the opponent even if the
    // dodging is already done.
    if (!IsDone(MELEE)) co_await BringOpponent();
    if (!IsDone(DODGING)) co_await TeachDodging();
    TutorialOverlay()->DisableCheckPoint();
    if (!IsDone(MELEE)) co_await TeachMelee();
    if (IsDone(FINISH)) co_return OpenLobby();
    co_await Finish();
}

// Setting `actionHitDamageForTutorial` also makes hits on that enemy show a fixed damage number.
void TutorialManager::SubscribeToHits() {
    // The list is indexed without a check, so this must run after TutorialStart has tested
    // IsReady.
    const std::vector<Ref<NetworkPlayer>>& enemies = Battle().EnemyList;
    // Hits on the dummy count with whatever weapon they are made. CoShootCheck reads the counter
    // and sets it back to 0.
    enemies[0]->actionHitDamageForTutorial = {this, [this](int64_t) { ++m_shootStepHitCount; }};
    for (const Ref<NetworkPlayer>& enemy : {enemies[1], enemies[2]})
        enemy->actionHitDamageForTutorial = {this, [this, enemy](int64_t) {
                                                 // A crossbow hit counts as a successful shot, while
                                                 // an axe hit counts toward the kill. The handler
                                                 // holds its own copy of `enemy`, as it is called
                                                 // long after this loop.
                                                 if (HeldWeaponType() == eWeaponType::CROSSBOW) ++m_shootStepHitCount;
                                                 if (HeldWeaponType() == eWeaponType::AXE) CheckMeleeAttack(0, enemy);
                                             }};
}

void TutorialManager::ShowDisplay() {
    const Ref<PanelIngame> display = BattleDisplay();
    const Ref<PanelTutorial> overlay = TutorialOverlay();
    UIPopupPanelManager::Play(display, {overlay});
    // This is null if the shooting lesson was completed earlier; the overlay then leaves its
    // message box in place.
    overlay->SetEnemy(enemys);
    overlay->TuochMsgBox(false);
    overlay->ShieldMsgBox(false);
    overlay->DodgeRightBox(false);
    overlay->DodgeLeftBox(false);
    display->Reload(0.001f);
    display->SetThrowWeaponMagazine();
    // Stays off until OfferAxe turns it on; the dodge controls below are off until AwaitDodge.
    display->EnableTutorialUI(false);
    display->SetWeaponIcons();
    display->EnabledDodge(false);
    display->ActiveDodgeButton(false);
}

// -- messages

// All messages share one box. When the time is over, the box is hidden, even if it shows a later message by then.
Routine TutorialManager::coWaitMessageBox(std::string message, float seconds) {
    const Ref<PanelTutorial> overlay = TutorialOverlay();
    overlay->MsgBox(true, message);
    co_await Seconds(seconds);
    overlay->MsgBox(false);
}

// A caller can wait for the returned handle until the message is hidden, or ignore it and go on
// while the message is still shown.
RoutineHandle TutorialManager::ShowMessage(const char* term, float seconds) {
    return Start(coWaitMessageBox(Texts::Translate(term), seconds));
}
void TutorialManager::ShowMessage(const std::string& text) { TutorialOverlay()->MsgBox(!text.empty(), text); }

// For the crossbow the message stays until the next attempt, for other weapons three seconds.
void TutorialManager::WeaponCancel() {
    if (HeldWeaponType() == eWeaponType::CROSSBOW)
        ShowMessage(Texts::Translate("TutorialMsg5"));
    else
        ShowMessage("TutorialMsg5", 3);
}

// -- shooting

static bool IsPlayerInCrosshair() {
    const Ref<Object> camera = CameraManager::Instance().CamTrans();
    if (!camera) return false;
    // The background is part of the mask so that scenery in front of an enemy is hit first and the
    // enemy doesn't count as aimed at.
    const LayerMask layers = Layers::Mask({"Enemies", "EnemyPlayer", "EnemyPlayerHead", "Background"});
    const auto hit = Physics::CastFirst(Probe::Point(camera->Position()), camera->Forward(), 10000, layers);
    if (!hit) return false;
    const CollisionType kind = CollisionTypes::Instance().FindType(*hit->collider);
    return kind != CollisionType::Land && kind != CollisionType::Other && hit->collider->Host()->Above<NetworkPlayer>();
}

// Follows one shot through the weapon's states: SHOOTWAIT while the player aims, then SHOOT. After
// a miss or an interruption it starts a new copy of itself and ends, so the end of this routine
// doesn't mean a hit; callers must wait for m_isTutorialShootSuccee, as AwaitHit does.
Routine TutorialManager::CoShootCheck(std::string message, std::string touchMessage, int32_t CheckNum) {
    const Ref<PanelTutorial> overlay = TutorialOverlay();
    ShowMessage(message);
    overlay->TuochMsgBox(true, touchMessage);
    overlay->ShieldMsgBox(false);
    TouchInput().SetEnabled(true);
    co_await Until([] { return IsWeaponInState(Weapon::State::SHOOTWAIT); });
    overlay->TuochMsgBox(false);
    // Also ends if the player no longer holds a crossbow, as the states of another weapon would
    // not lead to this shot.
    for (; HeldWeaponType() == eWeaponType::CROSSBOW && !IsWeaponInState(Weapon::State::SHOOT); co_await NextFrame()) {
        if (IsWeaponInState(Weapon::State::IDLE)) {  // the touch was interrupted, for example by a call
            // Starts again with the same texts, since this was not a miss. Moving them is possible
            // because this copy ends at once.
            Start(CoShootCheck(std::move(message), std::move(touchMessage), CheckNum));
            co_return;
        }
        // Chosen anew in each frame, so the hint changes as soon as the crosshair moves onto an
        // enemy or off it.
        ShowMessage(Texts::Translate(IsPlayerInCrosshair() ? "TutorialMsg2" : "TutorialMsg6"));
    }
    // Touches stay off while the shot is judged, so no second shot can begin before the result is
    // known.
    TouchInput().SetEnabled(false);
    ShowMessage("");
    // Gives the shot time to arrive; the handlers from SubscribeToHits raise the counter
    // meanwhile.
    co_await Seconds(1);
    // Resets the counter together with the test, so hits of this shot don't count for the next
    // one. Several hits from one shot are still one success.
    if (std::exchange(m_shootStepHitCount, 0) > 0) {
        overlay->SetCheckPoint(CheckNum, PanelTutorial::TICKED);
        m_isTutorialShootSuccee = true;
        co_return;
    }
    TouchInput().SetEnabled(true);
    Start(CoShootCheck(Texts::Translate("TutorialMsg7"), Texts::Translate("TutorialThisTouch"), CheckNum));
}

Routine TutorialManager::AwaitHit(const char* term, int32_t markCount) {
    // Must be cleared before the check starts. The flag is still true from the previous hit, and
    // the wait below would end at once.
    m_isTutorialShootSuccee = false;
    Start(CoShootCheck(Texts::Translate(term), Texts::Translate("TutorialThisTouch"), markCount));
    co_await Until([this] { return m_isTutorialShootSuccee; });
}

Routine TutorialManager::TeachShooting() {
    const Ref<PanelTutorial> overlay = TutorialOverlay();
    ReportProgress(EClientPos::TutorialTwoShot);
    co_await Seconds(1);
    // Two empty marks for two hits: the first AwaitHit ticks one mark, and the second passes 2 and
    // so ticks both.
    overlay->SetCheckPoint(2, PanelTutorial::UNTICKED);
    co_await AwaitHit("TutorialMsg4", 1);
    PlayShootSucceeVoice(1);
    co_await Seconds(1);
    co_await AwaitHit("TutorialMsg8", 2);

    ReportProgress(EClientPos::TutorialEscape);
    PlayShootSucceeVoice(2);
    BeginEscape();
    co_await Seconds(2);
    // BeginEscape switched both off; they return after the two seconds above.
    enemys->Character->SetShadow(true);
    enemys->Character->SetDust(true);
    // SetCheckPoint(1) changes only the first mark, so without this the second would stay visible
    // and ticked from the hits before.
    overlay->DisableCheckPoint();
    overlay->SetCheckPoint(1, PanelTutorial::UNTICKED);
    co_await AwaitHit("TutorialMsg16", 1);
    PlayShootSucceeVoice(2);
    KillRider();
    const RoutineHandle praiseRoutine = ShowMessage("TutorialMsg3", 1);
    co_await praiseRoutine;
    // Saved last, so a player who leaves earlier repeats the whole shooting lesson, including the
    // hits already made.
    SaveStepDone(SHOOTING);
}

// The dummy's rider escapes on foot, as players do at low health.
void TutorialManager::BeginEscape() {
    MainCamera().SetLookAt({});
    enemys->NetEscape();
    enemys->Character->SetShadow(false);
    enemys->Character->SetDust(false);
}

void TutorialManager::KillRider() {
    enemys->Vehicle->EffectExplosion(VehicleObject::NO_COINS);
    enemys->Character->StopRun();
    enemys->Character->PlayDeath();
    enemys->IsDeath = true;  // prevents rushes at the dummy in the next lessons
    Show(Badge(enemys), false);
}

// -- dodging

// Shows the opponent of the melee lesson. It is already there during the dodging lesson, which comes first.
Routine TutorialManager::BringOpponent() {
    // Has been in the list since BeginFight; its hit handler comes from SubscribeToHits.
    const Ref<NetworkPlayer> opponent = Battle().EnemyList[1];
    BattleDisplay()->PlayRushDistance(false);
    co_await Seconds(1);
    if (const Ref<UIIngameProfile> badge = Badge(opponent)) {
        Show(badge);
        badge->SetHPBarActive(false);
    }
    player->Vehicle->PlayFixed();
    opponent->SetActive(true);
    opponent->PlayVoxCharacter("SE_TUTO_NPC_APPEAR", 1);
    constexpr Vector3 position(0, 0, 35);
    // Start and destination are the same, so the opponent has no distance to cover and stands
    // there from the beginning.
    SetMeleeEnemy(opponent, position, position);
    co_await Seconds(1);
}

Routine TutorialManager::TeachDodging() {
    ReportProgress(EClientPos::TutorialDodge);
    BattleDisplay()->PlayRushDistance(false);
    ShowMessage("TutorialMsg17", 3);
    co_await Seconds(1);
    // Repeated here because BringOpponent, which does the same, is skipped if the melee lesson is
    // already done. TeachMelee calls DriveOn later.
    player->Vehicle->PlayFixed();
    TutorialOverlay()->SetCheckPoint(2, PanelTutorial::UNTICKED);
    // The order must stay right, then left, because ActiveDodge sets the flag for the right at the
    // first dodge, whichever button was used.
    co_await AwaitDodge(TO_THE_RIGHT);
    ShowMessage("TutorialMsg18", 1.5f);
    co_await AwaitDodge(!TO_THE_RIGHT);
    ShowMessage("TutorialMsg11", 1);
    SaveStepDone(DODGING);
}

// Shows one button with its hint, waits for the matching flag and hides both again. The flags are
// never reset, so each direction can be awaited only once per battle.
Routine TutorialManager::AwaitDodge(ToTheRight isToTheRight) {
    const auto showDodgeButton = [this, isToTheRight](bool on) {
        if (isToTheRight) {
            BattleDisplay()->ActiveDodgeButtonRight(on);
            TutorialOverlay()->DodgeRightBox(on);
        } else {
            BattleDisplay()->ActiveDodgeButtonLeft(on);
            TutorialOverlay()->DodgeLeftBox(on);
        }
    };
    showDodgeButton(true);
    BattleDisplay()->EnabledDodge(true, PanelIngame::WITH_GAUGE);
    co_await Until([this, isToTheRight] { return isToTheRight ? m_isTutorialDodgeRight : m_isTutorialDodgeLeft; });
    // The left dodge passes 2, which ticks the first mark again along with the second.
    TutorialOverlay()->SetCheckPoint(isToTheRight ? 1 : 2, PanelTutorial::TICKED);
    showDodgeButton(false);
    co_await Seconds(1.5f);
}

// -- melee

static void EnableWeaponButtons(PanelIngame& display, bool hasFirstWeapon) {
    display.EnableBtnWeapon(int(EEquipSlot::Weapon1), hasFirstWeapon);
    display.EnableBtnWeapon(int(EEquipSlot::Weapon2), true);
    for (const EEquipSlot slot : {EEquipSlot::ThrowWeapon, EEquipSlot::Shield, EEquipSlot::Consumable})
        display.EnableBtnWeapon(int(slot), false);
}

// Returns the highlight around the axe's button. The caller must remove it when the choice is
// made.
Ref<Object> TutorialManager::OfferAxe() {
    const Ref<PanelIngame> display = BattleDisplay();
    display->EnableTutorialUI(true);
    EnableWeaponButtons(*display, true);
    display->SetActiveBtnWeapon(int(EEquipSlot::Weapon1), false);
    display->SetWeaponMagazine();
    ShowMessage("TutorialMsg12", 3);
    const Ref<Object> highlight = Highlight::Add("UI/TutorialBox", display->Host());
    display->SetWeaponBtnAddChild(int(EEquipSlot::Weapon2), highlight);
    return highlight;
}

// The fight itself runs elsewhere: StepRush moves the rush in each late frame, and the hit
// handlers call CheckMeleeAttack. This routine prepares the controls, waits for the opponent's
// death and then clears up.
Routine TutorialManager::TeachMelee() {
    const Ref<PanelTutorial> overlay = TutorialOverlay();
    const Ref<PanelIngame> display = BattleDisplay();
    ReportProgress(EClientPos::TutorialAxe);
    overlay->SetCheckPoint(1, PanelTutorial::UNTICKED);
    overlay->TuochMsgBox(false);
    overlay->ShieldMsgBox(false);
    Ref<Object> highlight = OfferAxe();
    co_await Until([] { return HeldWeaponType() == eWeaponType::AXE; });
    player->Vehicle->DriveOn();
    Highlight::Remove(highlight);
    // Needed because CoShootCheck leaves touches off after a successful shot, and the rush is
    // controlled by touch.
    TouchInput().SetEnabled(true);
    overlay->TuochMsgBox(true, Texts::Translate("TutorialBtnDrag"));
    ShowMessage("TutorialMsg13", 3);
    EnableWeaponButtons(*display, false);
    for (; !m_isTutorialMeleeStep1Succee; co_await NextFrame())
        if (player->State() == eState::RUSH) player->Vehicle->TutorialMeleeMovement();  // doubles the rush's speed
    // UpdateRushEffects no longer changes the wind effect once the opponent is dead, so an effect
    // that is on at that moment would remain.
    MainCamera().ScreenEffects(CommonDefine::eScreenEffect::NONE);
    overlay->TuochMsgBox(false);
    TouchInput().SetEnabled(false);
    if (Battle().m_weapon) Battle().m_weapon->Ready();
    display->EnableCrossHair(false);
    display->PlayRushDistance(false);
    co_await Seconds(2);
    overlay->DisableCheckPoint();
    ReportProgress(EClientPos::TutorialShield);
    // From here on StepRush does nothing. It is set only after the two seconds above, which leave
    // time for EndRush to take the player back to the lane.
    m_isTutorialEnd = true;
    co_await Seconds(1);
    SaveStepDone(MELEE);
}

// -- end of the tutorial

Routine TutorialManager::Finish() {
    // Reached only if FINISH isn't saved yet; otherwise TutorialStart opens the lobby directly.
    const Ref<PanelIngame> display = BattleDisplay();
    AudioManager::Instance().StopAudioClip(AudioType::Effect);
    player->ChangeState(eState::IDLE);
    display->PlayRushDistance(false);
    Battle().EndMatchAtOnce();
    display->EnableTutorialUI(false);
    const RoutineHandle praiseRoutine = ShowMessage("TutorialMsg11", 2);
    // The message must be over before the win display starts.
    co_await praiseRoutine;
    TutorialOverlay()->OffCheckPoint();
    // The way out is a chain of callbacks: the win display calls NextArea, which receives
    // OpenLobby. The end of this routine doesn't open the lobby.
    PanelIngameNotify::Instance().Win([] { PanelIngameNotify::Instance().NextArea(OpenLobby); });
    // Saved while the win display is still running, so a player who leaves now doesn't have to
    // repeat the end.
    SaveStepDone(FINISH);
    PlayShootSucceeVoice(3);
    co_await Seconds(3);
}
