// Applies and shows the server's updates of a participant's health, and raises and lowers the shield.
#include "game/battle/player/player_health.h"

#include <algorithm>
#include <limits>

#include "game/battle/display/panel_ingame.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/player/player_scene.h"
#include "game/battle/rider/armor.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/rider/helm.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/shield.h"
#include "game/managers/network/quelto_network_extension.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"

using CommonDefine::Team;
using Animation = CharacterObject::EAnimation;

static constexpr float EMPTY_BAR = std::numeric_limits<float>::denorm_min();  // drawn as an empty bar
// Shares of the maximum health.
static constexpr float LOW_HP_RATE = 0.3f, DANGEROUS_HP_RATE = 0.15f;

// Absorption comes in 1/10000 and is stored as a share: 2500 becomes 0.25.
static HPData EquipmentHP(int32_t durability, int32_t defence, int32_t absorption) {
    return {durability, defence, float(double(absorption) * 0.0001)};
}

// Anything below 1 gives EMPTY_BAR instead of 0 or a negative rate, without dividing by the
// maximum. 25 of 100 gives 0.25.
static float Rate(int32_t value, int32_t max) { return value >= 1 ? float(value) / float(max) : EMPTY_BAR; }

// Fills health and shield to the maximum that the equipment grants. Helmet, armour and vehicle add
// up, so 50 + 80 + 200 gives 330; a piece that isn't equipped or has no table row adds 0. If a
// slot occurs twice, the last item counts.
void PlayerHealth::InitHealth(const std::vector<CBattleEquipInfo>& equips) {
    const CRefHelmetLVup* helmet = nullptr;
    const CRefArmorLVup* armor = nullptr;
    const CRefVehicleLVup* vehicle = nullptr;
    const CRefVehicle* vehicleRow = nullptr;
    for (const CBattleEquipInfo& item : equips) {
        if (item.Slot == EEquipSlot::Helmet) helmet = DataManager::GetRefHelmetLVup(item.ID, item.Level);
        if (item.Slot == EEquipSlot::Armor) armor = DataManager::GetRefArmorLVup(item.ID, item.Level);
        if (item.Slot != EEquipSlot::Vehicle) continue;
        vehicleRow = DataManager::GetRefVehicle(item.ID);
        vehicle = DataManager::GetRefVehicleLVup(item.ID, item.Level);
    }
    m_hpMax = (helmet ? helmet->HP : 0) + (armor ? armor->HP : 0) + (vehicle ? vehicle->HP : 0);
    m_shieldHPMax = QueltoNetworkExtension::GetDurability(equips, EEquipSlot::Shield);
    CharHP = {m_hpMax, 0, 1};
    ShieldHP = {m_shieldHPMax, 0, 1};
    // Without the piece, the empty HPData has no durability and absorbs nothing.
    HelmetHP = helmet ? EquipmentHP(helmet->Durability, helmet->Defence, helmet->Absorption) : HPData();
    ArmorHP = armor ? EquipmentHP(armor->Durability, armor->Defence, armor->Absorption) : HPData();

    m_dodge.maxGauge = DataManager::GetRefCommonconfigValueToInt("DodgeGaugeMax");
    m_dodge.cost = vehicleRow ? vehicleRow->DodgeGaugeUsage : 0;
    m_dodge.gauge = m_dodge.maxGauge + 1;  // so that the first update is shown, even if the gauge is full
    // Without a vehicle row, VehiclePartHP keeps its previous values.
    if (!vehicleRow) return;
    // The order must match VehiclePartHP, which is indexed by part. The copy below writes one
    // element per entry, so this list must not grow beyond that array's size.
    const int32_t parts[] = {vehicleRow->Parts1Durability, vehicleRow->Parts2Durability, vehicleRow->Parts3Durability,
                             vehicleRow->Parts4Durability, vehicleRow->Parts5Durability, vehicleRow->Parts6Durability,
                             vehicleRow->Parts7Durability, vehicleRow->Parts8Durability, vehicleRow->Parts9Durability,
                             vehicleRow->Parts10Durability};
    std::ranges::transform(parts, VehiclePartHP.begin(), [](int32_t hp) { return HPData{hp, 0, 1}; });
}

// The SHIELD packet handler relies on this to refuse a broken shield or a running participant.
bool PlayerHealth::IsPossibleShield() const { return ShieldHP.HP > 0 && !Me().IsRunning; }
bool PlayerHealth::IsHelmet() const { return Me().m_equipHelmet && Me().m_equipHelmet->_activeInHierarchy(); }
bool PlayerHealth::IsArmor() const { return Me().m_equipArmor && Me().m_equipArmor->IsActive(); }

// Changes the item inside EquipInfos itself, so the new stats are still there when Init gets that
// list at the next rebirth. A slot with nothing equipped is ignored.
void PlayerHealth::UpdateEquipStats(EEquipSlot slot, const std::vector<CEquipStatInfo>& stats) {
    const auto item = std::ranges::find(Me().EquipInfos, slot, &CBattleEquipInfo::Slot);
    if (item != Me().EquipInfos.end()) QueltoNetworkExtension::UpdateStats(item->Stats, stats);
}

// -- health bars and reactions to hits

void PlayerHealth::UpdateProfileUI(int32_t hp, bool isFade) {
    // An unchanged value leaves bar and warning alone. A new one is stored even if there is no
    // badge to show it, so IsLive() and HpRate() stay current.
    if (hp == CharHP.HP) return;
    CharHP.HP = hp;
    const Ref<UIIngameProfile> badge = Me().UiProfile();
    if (!badge) return;
    const float rate = Rate(hp, m_hpMax);
    if (Me().IsMy()) {
        // Called on every change, so healing back to the limit also turns the warning off. With 20
        // of 100 the rate is 0.2: the warning is on, but the bar isn't marked as dangerous until
        // the rate is 0.15 or less.
        if (const Ref<PanelIngame> display = PlayerScene::BattleDisplay()) display->ActiveHPWarning(rate < LOW_HP_RATE);
        badge->PlayHPBar(hp, rate, isFade, rate <= DANGEROUS_HP_RATE);
    } else {
        // The flag has another meaning here than for the local player: it tells whether this is an
        // enemy. isFade has no effect for other participants.
        badge->PlayHPBar(hp, rate, Me().IsEnemy());
    }
}

// Unlike health, an equal value isn't skipped, so each call plays the icon's reaction again. At 0
// or less the icon breaks and the fade flag is set whatever the caller passed.
void PlayerHealth::UpdateProfileUI_Shield(int32_t hp, bool isFade) {
    ShieldHP.HP = hp;
    const Ref<UIIngameProfile> badge = Me().UiProfile();
    if (!badge) return;
    if (hp <= 0)
        badge->BreakShieldIcon();
    else
        badge->DamageShieldIcon();
    badge->SetShieldHP(hp, Rate(hp, m_shieldHPMax), isFade || hp <= 0);
}

void PlayerHealth::UpdateProfileUI_Dodge(int32_t gauge, AtOnce immediate) {
    // Other participants keep the gauge that InitHealth set, because only the local player's
    // dodges are tracked here.
    if (gauge == m_dodge.gauge || !Me().IsMy()) return;
    m_dodge.gauge = gauge;
    // The bar waits for the badge, but the gauge is stored regardless, so IsPossibleDodge() is
    // right before anything is drawn. A gauge of 50 with a maximum of 200 shows 0.25.
    const Ref<PanelIngame> display = Me().UiProfile() ? PlayerScene::BattleDisplay() : Ref<PanelIngame>();
    if (display) display->PlayDodgeBar(gauge > 0 ? float(gauge) / float(m_dodge.maxGauge) : EMPTY_BAR, immediate);
}

void PlayerHealth::EffectProfileGuageUI(HPBar isHPBar) {
    const Ref<UIIngameProfile> badge = Me().UiProfile();
    if (!badge) return;
    if (!isHPBar) return badge->PlayEffectShieldBar(2);
    badge->PlayEffectHPBar(2);
    badge->PlayShakingHPBar();
}

void PlayerHealth::PlayDamageAnimation(OfRider isRiderHit) {
    if (const Ref<UIIngameProfile> badge = Me().UiProfile()) badge->PlayDamageAnimation(isRiderHit);
}

bool PlayerHealth::IsPlayingShieldHP() {
    const Ref<UIIngameProfile> badge = Me().UiProfile();
    return badge && badge->IsPlayingShieldHP();
}

// -- the raised shield

void PlayerHealth::EquipShield(bool on) {
    // Repeated calls stop here, so effects and the defence animation don't restart.
    if (IsShield == on) return;
    IsShield = on;
    if (on) {  // the shield may have been repaired while it was still breaking apart
        Me().Stop("BreakShield");
        if (Me().m_weaponShield) Me().m_weaponShield->Refresh();
        // Only other participants have their weapon cancelled here.
        const Ref<Weapon> weapon = Me().IsMy() ? Ref<Weapon>() : Me().CurrWeapon();
        if (weapon) weapon->Cancel();  // a cancelled shot isn't reported
    }
    ShowShield(on);
    // Follows ShowShield, so the vehicle has already lowered its shield when the local player
    // drives on.
    if (!on && Me().IsMy() && Me().Vehicle) Me().Vehicle->DriveOn();
}

// Two shield objects can be involved: the one on the rider and, for the local player, the one that
// GameManager holds. The effect goes to just one of them, while collider and scale are set on the
// rider's in both cases.
void PlayerHealth::ShowShield(bool isRaised) {
    if (const Ref<UIIngameProfile> badge = Me().UiProfile()) badge->EnableShieldIcon(isRaised);
    const Ref<Shield> riderShield = Me().m_weaponShield, armShield = GameManager::Instance().WeaponShield();
    const bool isLocalPlayer = Me().IsMy();
    if (Me().Vehicle) {
        Me().Vehicle->EquipShield(isRaised);
        if (!isLocalPlayer) Me().Vehicle->ActiveShieldEffect(isRaised);
    }
    if (const Ref<Shield> visibleShield = isLocalPlayer ? armShield : riderShield)
        visibleShield->EnableEffect(isRaised);
    if (riderShield) {
        // A teammate's shield never gets a collider, even when raised.
        riderShield->EnableCollider(isRaised && Me().Team != Team::TEAM);
        riderShield->Host()->SetLocalScale({1, 1, 1});
        // Also runs on lowering: the object stays active, and only effect and collider are
        // switched off.
        riderShield->SetActive(true);
    }
    const Ref<CharacterObject> rider = Me().Character;
    if (isRaised && rider) rider->SetAnimation(Animation::Defence, !rider->IsStun());  // also ends a taunt
}

// Does nothing unless the shield is raised, so a second call neither changes the weapon nor
// redraws the bar.
void PlayerHealth::RemoveShield() {
    if (!IsShield) return;
    if (Me().IsMy()) GameManager::Instance().ReloadShield(GameManager::WITH_LOWERING);  // selects another weapon
    EquipShield(false);
    // Takes the durability from the equipment and stores it in ShieldHP. This comes after
    // EquipShield, which also changes the shield icon, so the damaged or broken icon is applied
    // last.
    UpdateProfileUI_Shield(Me().GetDurability(EEquipSlot::Shield));
}
