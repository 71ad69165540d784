/*
 * Connects the battle display's buttons to the local player's weapons, shield, consumable and
 * dodge, and keeps their look in step with the battle. BindButtons sets the touch handlers once;
 * StepWeapons, StepShield and StepDodge then run each frame and work out visibility, cooldowns and
 * gauges from the current state. Other calls leave flags and records such as `m_hiddenSlots`,
 * `m_dodgeCooldown` and `m_dodgeBar` for those steps to read. The reload ring and the blinking of
 * the shield's icon run as routines on the owning display.
 */
#include "game/battle/display/action_buttons.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "core/flag.h"
#include "core/text.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/battle_view.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/weapons/shield.h"
#include "game/battle/weapons/weapon_system.h"
#include "game/content/quelto_asset_enum.h"
#include "game/foundation/for_a_while.h"
#include "game/foundation/utility_objects.h"
#include "game/managers/network/quelto_network.h"
#include "game/presentation/sound/audio_clip_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/common_define.h"
#include "game/screens/screen_assets.h"
#include "world/world.h"

using CommonDefine::eCombatType;

static constexpr float INACTIVE_ALPHA = 100 / 255.f;
static constexpr float ICON_SIZE = 256;
static constexpr EEquipSlot WEAPON_SLOTS[] = {EEquipSlot::Weapon1, EEquipSlot::Weapon2, EEquipSlot::ThrowWeapon};

// Empty when there is no battle, so a caller that gets a system also knows that the battle exists.
static Ref<WeaponSystem> Weapons() {
    const Ref<GameManager> battle = BattleView::Battle();
    return battle ? battle->hands.m_weaponSystem : Ref<WeaponSystem>();
}

// The first entry with this slot, or null if there is none. The pointer goes into `m_buttons` and
// is valid only while that list is unchanged.
const BtnEquip* ActionButtons::FindButton(EEquipSlot slot) const {
    const auto found = std::ranges::find(buttons.m_buttons, slot, &BtnEquip::slot);
    return found == buttons.m_buttons.end() ? nullptr : &*found;
}

// -- touches

void ActionButtons::BindButtons() {
    // The index in WEAPON_SLOTS is cast to eCombatType, so the order of that array must match the
    // enum's values.
    for (size_t i = 0; i < std::size(WEAPON_SLOTS); ++i)
        if (const BtnEquip* button = FindButton(WEAPON_SLOTS[i]))
            Clicked(button->button).Set(&Me(), [=, this] { TapWeapon(eCombatType(i)); });
    if (const BtnEquip* consumable = FindButton(EEquipSlot::Consumable)) {
        Show(consumable->button, false);
        Clicked(consumable->button).Set(&Me(), &ActionButtons::UseConsumable);
    }
    if (const BtnEquip* shield = FindButton(EEquipSlot::Shield))
        Pressed(shield->button).Set(&Me(), [this](Ref<Object>, bool isDown) { PressShield(isDown); });
    if (CommonDefine::IsDodgeUIOnOff()) {
        for (const int16_t side : {int16_t(1), int16_t(2)}) {
            const Ref<Button>& button = side == 1 ? buttons.m_dodgeObjectL : buttons.m_dodgeObjectR;
            if (!button) continue;
            Pressed(button->Host()).Set(&Me(), [=, this](Ref<Object>, bool isDown) {
                if (isDown && button->IsEnabled() && !m_dodgeCooldown.isOn) Dodge(side);
            });
        }
        EnabledDodge(true);
    } else {
        ActiveDodgeButton(false);
    }
    EnableShield(true);
}

void ActionButtons::TapWeapon(eCombatType slot) {
    if (const Ref<GameManager> battle = BattleView::Battle()) battle->ChangeCombat(slot);
    Me().SetCrossHairColor({1, 1, 1, 1});
    Me().PlayRushDistance(false);
}

void ActionButtons::UseConsumable() {
    const CBattleEquipInfo* item = BattleView::LocalItem(EEquipSlot::Consumable);
    if (!item) return;
    QueltoNetwork::Instance().UseConsumableReq(item->ID);
    // Dims and blocks the button at once, so that a second tap can't send another request;
    // PlayBtnConsumableItem decides later whether it comes back.
    SetActiveBtnWeapon(int(EEquipSlot::Consumable), false);
}

void ActionButtons::PressShield(bool isDown) {
    const Ref<GameManager> battle = BattleView::Battle();
    if (!battle) return;
    // A release is handled before the check of `m_isShieldEnabled`, so a shield raised before the
    // button was disabled can still be lowered.
    if (!isDown) return battle->ReloadShield(GameManager::WITH_LOWERING);
    if (!m_isShieldEnabled) return;
    const Ref<NetworkPlayer> player = battle->Player;
    if (battle->ChangeCombat(eCombatType::SHIELD) && player) {
        PlaySound(
            AudioClipManager::Instance().Get(VehicleParts::RevSoundBank(player->VcType(), VehicleParts::REV_DOWN), 0));
        if (!player->IsMelee() && player->Vehicle)
            CameraManager::Instance().ScreenEffects(player->Vehicle->CurMaterialDustEffect());
    }
    Me().PlayRushDistance(false);
}

// -- icons

void ActionButtons::SetWeaponIcons() {
    for (const BtnEquip& button : buttons.m_buttons) SetIcon(button.icon, button.slot);
}

void ActionButtons::SetIcon(const Ref<Picture>& icon, EEquipSlot slot) {
    if (!icon) return;
    const CBattleEquipInfo* item = BattleView::LocalItem(slot);
    if (item && item->Type == EEquipType::Shield) {
        if (const CRefShield* row = DataManager::GetRefShield(item->ID))
            ShowImage(icon, Format("IconShield^{0}", row->ShieldAssetID), QueltoAssetEnum::IconShield);
    } else if (item) {
        if (const CRefWeapon* row = DataManager::GetRefWeapon(item->ID))
            ShowImage(icon, Format("IconWeapon^{0}", row->WeaponAssetID), QueltoAssetEnum::IconWeapon);
    }
    MakePixelPerfect(icon, ICON_SIZE, ICON_SIZE);
}

// Scales the widget so that its longer side takes the box's measure and the other side keeps the
// proportion. In a box of 256 by 256, an image of 512 by 128 becomes 256 by 64, and one of 100 by
// 200 becomes 128 by 256.
void ActionButtons::MakePixelPerfect(const Ref<Widget>& widget, float boxWidth, float boxHeight) {
    if (!widget) return;
    widget->TakeNativeSize();
    const float width = float(widget->width), height = float(widget->height);
    if (width <= 0 || height <= 0) return;
    const bool isWide = width > height;
    widget->width = int(isWide ? boxWidth : width * boxHeight / height);
    widget->height = int(isWide ? height * boxWidth / width : boxHeight);
    widget->Changed();
}

// -- visibility and touchability

// Called each frame: marks the weapon in use, and shows the buttons of weapons that can be equipped.
void ActionButtons::StepWeapons() {
    static constexpr std::pair<EEquipSlot, eCombatType> SLOTS[] = {{EEquipSlot::Weapon1, eCombatType::WEAPON_1},
                                                                   {EEquipSlot::Weapon2, eCombatType::WEAPON_2},
                                                                   {EEquipSlot::ThrowWeapon, eCombatType::WEAPON_3},
                                                                   {EEquipSlot::Shield, eCombatType::SHIELD}};
    const Ref<WeaponSystem> weapons = Weapons();
    const Ref<NetworkPlayer> player = BattleView::LocalPlayer();
    if (!weapons || !player) return;
    // Battle() needs no check here: Weapons() returned a system, which it does only with a battle.
    const Ref<Weapon> heldWeapon = weapons->CurrWeapon(), weaponInUse = BattleView::Battle()->CurrentAttackWeapon();
    const bool isHandEmpty = weapons->CurrWeaponIndex() == eCombatType::DEATH_VIEW;
    // One condition for all four buttons: a locked weapon in hand hides them all, as do death and
    // an empty hand.
    const bool mayChangeWeapon =
        m_isRifleUIEnabled && !player->IsDeath && !isHandEmpty && !(heldWeapon && heldWeapon->IsLocked());
    for (const auto& [slot, combatType] : SLOTS) {
        const BtnEquip* button = FindButton(slot);
        if (!button) continue;
        Show(button->root, mayChangeWeapon && !m_hiddenSlots.contains(slot) && weapons->IsPossible(combatType));
        const bool isInUse = weaponInUse && weaponInUse->CombatType() == combatType;
        if (button->toggle && button->toggle->IsOn() != isInUse) button->toggle->SetOn(isInUse);
    }
}

void ActionButtons::EnableRifleUI(bool on) {
    m_isRifleUIEnabled = on;
    StepWeapons();
}

// Records the choice in `m_hiddenSlots`, because StepWeapons decides again each frame about the
// weapons and the shield. Showing the button directly matters for the consumable, which
// StepWeapons leaves alone.
void ActionButtons::EnableBtnWeapon(int slot, bool on) {
    if (on)
        m_hiddenSlots.erase(EEquipSlot(slot));
    else
        m_hiddenSlots.insert(EEquipSlot(slot));
    if (const BtnEquip* button = FindButton(EEquipSlot(slot))) Show(button->root, on);
}

void ActionButtons::ActiveBtnWeapon(bool on) {
    for (const EEquipSlot slot : WEAPON_SLOTS) SetActiveBtnWeapon(int(slot), on);
}

// The button stays visible: its icon is dimmed to about 39% and its touch area is switched off.
// EnableBtnWeapon, in contrast, hides it.
void ActionButtons::SetActiveBtnWeapon(int slot, bool on) {
    const BtnEquip* button = FindButton(EEquipSlot(slot));
    if (!button) return;
    if (button->icon) button->icon->SetAlpha(on ? 1 : INACTIVE_ALPHA);
    if (button->collider) button->collider->SetEnabled(on);
}

void ActionButtons::EnableBtnSynergy(EEquipSlot slot, bool on) {
    if (const BtnEquip* button = FindButton(slot)) Show(button->synergy, on);
}

void ActionButtons::SetWeaponBtnAddChild(int slot, const Ref<Object>& child) {
    const BtnEquip* button = FindButton(EEquipSlot(slot));
    if (!button || !button->root || !child) return;
    child->SetParent(button->root, Keep::Local);
    Utility::Reset(child);
}

// The top area and the crown follow their own parameters, not `on`: EnableTutorialUI(true)
// releases the buttons but hides both.
void ActionButtons::EnableTutorialUI(bool on, bool showTop, bool showCrown) {
    for (const BtnEquip& button : buttons.m_buttons) EnableBtnWeapon(int(button.slot), on);
    Show(buttons.m_objAnchorT, showTop);
    Show(Me().counters.m_crownObject, showCrown);
}

// Doesn't clear `m_hiddenSlots`, so a button hidden by EnableBtnWeapon stays hidden after a
// respawn.
void ActionButtons::Refresh() {
    EnableRifleUI(true);
    for (const BtnEquip& button : buttons.m_buttons) Show(button.synergy, false);
    SetThrowWeaponMagazine();
    SetWeaponMagazine();
}

// -- remaining uses

void ActionButtons::SetBtnWeaponCount(EEquipSlot slot, int count) {
    const BtnEquip* button = FindButton(slot);
    if (!button || !button->count) return;
    button->count->SetText(count > 0 ? Format("x{0}", count) : "");
    Show(button->countBG, count > 0);
}

void ActionButtons::SetWeaponMagazine() {
    const Ref<WeaponSystem> weapons = Weapons();
    if (!weapons) return;
    for (const auto& [slot, combatType] :
         {std::pair(EEquipSlot::Weapon1, eCombatType::WEAPON_1), {EEquipSlot::Weapon2, eCombatType::WEAPON_2}}) {
        const Ref<Weapon> weapon = weapons->GetWeapon(combatType);
        const CRefWeapon* row = weapon ? DataManager::GetRefWeapon(int32_t(weapon->WeaponType())) : nullptr;
        // Only a magazine of two or more gets a number. A missing weapon gives 0, which clears the
        // label.
        SetBtnWeaponCount(slot, row && row->Magazine >= 2 ? weapon->UsingMagazine() : 0);
    }
}

// By default reads the throw weapon even when another weapon is held; with ONLY_IF_HELD the label
// changes only if the throw weapon is in hand.
void ActionButtons::SetThrowWeaponMagazine(Force force) {
    const Ref<WeaponSystem> weapons = Weapons();
    if (!weapons) return;
    const Ref<Weapon> weapon = force ? weapons->GetWeapon(eCombatType::WEAPON_3) : weapons->CurrWeapon();
    if (weapon && (force || weapon->CombatType() == eCombatType::WEAPON_3))
        SetBtnWeaponCount(EEquipSlot::ThrowWeapon, weapon->UsingLimitCount());
}

void ActionButtons::SetConsumableMagazine(int count) {
    const CBattleEquipInfo* item = BattleView::LocalItem(EEquipSlot::Consumable);
    SetBtnWeaponCount(EEquipSlot::Consumable, count < 0 && item ? item->UsableCount : count);
}

bool ActionButtons::IsPossble(EEquipSlot slot) const {
    const CBattleEquipInfo* item = BattleView::LocalItem(slot);
    return item && item->UsableCount > 0;
}

// Gives back the button that UseConsumable disabled: at once if the item was not used, otherwise
// when its effect ends.
void ActionButtons::PlayBtnConsumableItem(bool isUsed) {
    const CBattleEquipInfo* item = BattleView::LocalItem(EEquipSlot::Consumable);
    if (!item) return;
    const auto restoreButton = [this] {
        // Reads the remaining uses when it runs, so an item that is used up by the end of its
        // effect stays disabled.
        SetActiveBtnWeapon(int(EEquipSlot::Consumable), IsPossble(EEquipSlot::Consumable));
    };
    if (!isUsed) return restoreButton();
    Me().SetCrossHairColor({1, 1, 1, 1});
    if (const CRefWeaponLVup* row = DataManager::GetRefWeaponLVup(item->ID, item->Level))
        Me().Start(After(float(row->EffectDuration1) / 1000, restoreButton));
}

void ActionButtons::Reload(float seconds) {
    if (!buttons.m_reloadSprite || !buttons.m_reloadLabel) return;
    if (seconds <= 0) return Me().Stop("CoReload");  // hides the ring
    Show(buttons.m_reloadLabel, false);
    Me().Restart("CoReload", CoReload(seconds));
}

Routine ActionButtons::CoReload(float seconds) {
    // Runs when the routine ends and also when it is stopped early, so the ring can't stay on the
    // screen.
    const ScopeExit hideReloadIcon([this] { Show(buttons.m_reloadSprite, false); });
    Show(buttons.m_reloadSprite);
    const double start = WorldClock().now;
    for (float progress = 0; progress < 1; co_await NextFrame()) {
        // Measured from the start time rather than added up per frame. After 0.5 of 2 seconds,
        // progress is 0.25 and the ring is at 0.75.
        progress = std::clamp(float(WorldClock().now - start) / seconds, 0.f, 1.f);
        buttons.m_reloadSprite->SetAmount(1 - progress);
    }
}

// -- the shield

static void Enable(const Ref<Button>& button, bool on) {
    if (!button) return;
    button->SetEnabled(on);
    button->SetLook(on ? Button::Look::Normal : Button::Look::Disabled);
}

// The button is touched only when the state changes, since StepShield calls this each frame. The
// gauge is set each time and appears only while the shield is disabled.
void ActionButtons::EnableShield(bool on, bool showGauge) {
    if (m_isShieldEnabled != on) Enable(buttons.m_shieldObject, on);
    m_isShieldEnabled = on;
    Show(buttons.m_shieldGauge, showGauge && !on);
}

// Disables the shield's button while the shield recharges, and when the player becomes invincible: then until the
// protection or a recharge ends, without showing the recharge.
void ActionButtons::StepShield() {
    const Ref<GameManager> battle = BattleView::Battle();
    const Ref<NetworkPlayer> player = BattleView::LocalPlayer();
    if (!battle || !player) return;
    const float remainingCooldown = battle->ShieldCooldown();
    const bool isRecharging = remainingCooldown > 0, isInvincible = player->IsInvincibility();
    // Both the start and the end of a recharge lift the block. The change of invincibility comes
    // second, so it wins if both happen in the same frame.
    if (std::exchange(m_shield.wasRecharging, isRecharging) != isRecharging) m_shield.isBlocked = false;
    if (std::exchange(m_shield.wasInvincible, isInvincible) != isInvincible) m_shield.isBlocked = isInvincible;
    EnableShield(!isRecharging && !m_shield.isBlocked, !m_shield.isBlocked);
    if (buttons.m_shieldGauge) buttons.m_shieldGauge->SetAmount(remainingCooldown);
}

bool ActionButtons::IsShiledCoolTime() const {
    const Ref<GameManager> battle = BattleView::Battle();
    return battle && battle->ShieldCooldown() > 0;
}

// A call during a highlight or a recharge is ignored, and its `onDone` is never called.
void ActionButtons::ShieldIconHighlight(std::function<void()> onDone) {
    const BtnEquip* shieldButton = FindButton(EEquipSlot::Shield);
    if (!shieldButton || !shieldButton->icon || m_highlightRoutine.IsRunning() || IsShiledCoolTime()) return;
    m_highlightRoutine = Me().Start(CoIconHighlight(shieldButton->icon, std::move(onDone)));
}

// Fades the icon to black and back, at most three times.
Routine ActionButtons::CoIconHighlight(Ref<Picture> icon, std::function<void()> onDone) {
    // Both loops test this, so the blinking breaks off within a frame once the shield is raised or
    // recharges.
    const auto isRaisedOrRecharging = [this] {
        const Ref<NetworkPlayer> player = BattleView::LocalPlayer();
        return IsShiledCoolTime() || (player && player->IsShield);
    };
    for (int halfBlink = 0; halfBlink < 6 && !isRaisedOrRecharging(); ++halfBlink)
        for (float time = 0; time < 1 && !isRaisedOrRecharging(); co_await NextFrame()) {
            time = std::min(time + WorldClock().delta, 1.f);
            // Even half blinks darken and odd ones brighten, each for one second. The curve is a
            // quarter circle, fast at first and slow at the end: at 0.5 seconds `fade` is about
            // 0.87, so a darkening icon is already at 0.13.
            const float fade = std::sqrt(1 - (time - 1) * (time - 1)), brightness = halfBlink % 2 ? fade : 1 - fade;
            icon->SetTint({brightness, brightness, brightness, icon->tint.a});
        }
    // An early end can leave the icon half dark, so white is restored before `onDone`, which is
    // called in either case.
    icon->SetTint({1, 1, 1, 1});
    if (onDone) onDone();
}

// -- dodging

void ActionButtons::Dodge(int16_t side) {
    const Ref<NetworkPlayer> me = BattleView::LocalPlayer();
    const CRefVehicle* row = me && me->Vehicle ? me->Vehicle->RefVehicle() : nullptr;
    if (!row) return;
    // The move starts before the request is sent, without waiting for an answer, and its returned
    // duration becomes the cooldown.
    const float seconds = me->Vehicle->PlayMoveImmediateAvoid(float(row->DodgeDistance), float(row->DodgeSpeed), side);
    QueltoNetwork::Instance().UseDodgeReq(side);
    me->UpdateProfileUI_Dodge(me->DodgeGauge() - me->DodgeGaugeUsage(), AT_ONCE);
    CameraManager::Instance().PlayScreenEffect_Dodge(side);
    // Must be set before EnabledDodge, which shows the cooldown gauge only while a cooldown is on.
    m_dodgeCooldown = {true, WorldClock().now + seconds, seconds};
    EnabledDodge(false, WITH_GAUGE);
    for (const Ref<Sprite>& gauge : {buttons.m_dodgeCooltimeGaugeL, buttons.m_dodgeCooltimeGaugeR})
        if (gauge) gauge->SetAmount(0);
    onDodge();
}

// Advances two separate things: the cooldown, which follows the world clock, and the dodge bar,
// which adds up `seconds`.
void ActionButtons::StepDodge(float seconds) {
    if (!buttons.m_dodgeObjectL || !buttons.m_dodgeObjectR) return;
    RefreshDodgeButtons();
    const auto fillGauges = [this](float amount) {
        for (const Ref<Sprite>& gauge : {buttons.m_dodgeCooltimeGaugeL, buttons.m_dodgeCooltimeGaugeR})
            if (gauge) gauge->SetAmount(amount);
    };
    if (m_dodgeCooldown.isOn) {
        const float secondsLeft = float(m_dodgeCooldown.end - WorldClock().now);
        // With 0.3 of 1.2 seconds left this gives 0.75. A length of zero counts as finished, which
        // avoids dividing by it.
        const float progress =
            m_dodgeCooldown.length > 0 ? 1 - std::clamp(secondsLeft / m_dodgeCooldown.length, 0.f, 1.f) : 1;
        fillGauges(progress);
        if (progress >= 1) {
            ShowDodgeGauge(false);
            // If the player can't dodge yet, the cooldown stays on with its gauge hidden, and this
            // is tested again each frame.
            if (const Ref<NetworkPlayer> player = BattleView::LocalPlayer(); player && player->IsPossibleDodge()) {
                EnabledDodge(true);
                m_dodgeCooldown = {};
            }
        }
    }
    if (m_dodgeBar.progress >= 1 || !buttons.m_dodgeGaugeL || !buttons.m_dodgeGaugeR) return;
    m_dodgeBar.progress += seconds;
    // The bar takes one second from `from` to `to`: from 0.2 to 0.8 it is at 0.5 after half a
    // second. The limit keeps a long frame from overshooting.
    const float amount = m_dodgeBar.from + (m_dodgeBar.to - m_dodgeBar.from) * std::min(m_dodgeBar.progress, 1.f);
    for (const Ref<Sprite>& gauge : {buttons.m_dodgeGaugeL, buttons.m_dodgeGaugeR}) gauge->SetAmount(amount);
    if (m_dodgeBar.progress >= 1) m_dodgeBar.isLocked = false;
}

// Enables the dodge buttons if EnabledDodge allows it and the player is able to drive.
void ActionButtons::RefreshDodgeButtons() {
    const Ref<NetworkPlayer> player = BattleView::LocalPlayer();
    const bool isImmobile = player && player->IsImmobile(), canDodge = m_isDodgeAllowed && !isImmobile;
    if (isImmobile) ShowDodgeGauge(false);
    if (std::exchange(m_canTapDodge, canDodge) == canDodge) return;
    Enable(buttons.m_dodgeObjectL, canDodge);
    Enable(buttons.m_dodgeObjectR, canDodge);
}

void ActionButtons::EnabledDodge(bool on, WithGauge showGauge) {
    m_isDodgeAllowed = on;
    RefreshDodgeButtons();
    ShowDodgeGauge(showGauge && !on && m_dodgeCooldown.isOn);  // without a cooldown there is nothing to show
}

void ActionButtons::ShowDodgeGauge(bool on) {
    Show(buttons.m_dodgeCooltimeGaugeL, on);
    Show(buttons.m_dodgeCooltimeGaugeR, on);
}

// Cancels a cooldown whether the button is shown or hidden, and for both sides, because they share
// it. A shown button starts with full gauges, and the bar is reset to a finished, unlocked state
// at 1.
void ActionButtons::ShowDodgeButton(const Ref<Button>& button, const Ref<Sprite>& cooldownGauge,
                                    const Ref<Sprite>& gauge, bool on) {
    m_dodgeCooldown = {};
    Show(button, on);
    if (!on) return;
    if (cooldownGauge) cooldownGauge->SetAmount(1);
    if (gauge) gauge->SetAmount(1);
    m_dodgeBar = {1, 1, 1, false};
}

void ActionButtons::ActiveDodgeButton(bool on) {
    if (!buttons.m_dodgeObjectL || !buttons.m_dodgeObjectR) return;
    ActiveDodgeButtonLeft(on);
    ActiveDodgeButtonRight(on);
}

void ActionButtons::ActiveDodgeButtonLeft(bool on) {
    if (buttons.m_dodgeObjectL)
        ShowDodgeButton(buttons.m_dodgeObjectL, buttons.m_dodgeCooltimeGaugeL, buttons.m_dodgeGaugeL, on);
}
void ActionButtons::ActiveDodgeButtonRight(bool on) {
    if (buttons.m_dodgeObjectR)
        ShowDodgeButton(buttons.m_dodgeObjectR, buttons.m_dodgeCooltimeGaugeR, buttons.m_dodgeGaugeR, on);
}

// Rates are ignored while the bar is locked, unless they are immediate. An immediate rate sets
// both ends of the movement, so the bar stands still there for a second and keeps later values out
// until StepDodge unlocks it. Otherwise the bar moves from the amount that the left gauge shows
// now, so a new rate in the middle of a movement causes no jump.
void ActionButtons::PlayDodgeBar(float rate, AtOnce immediate) {
    if (!buttons.m_dodgeGaugeL || !buttons.m_dodgeGaugeR || (m_dodgeBar.isLocked && !immediate)) return;
    m_dodgeBar = {immediate ? rate : buttons.m_dodgeGaugeL->amount, rate, 0, immediate};
}
