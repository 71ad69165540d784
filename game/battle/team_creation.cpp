// Both sides are built from the server's list of who joined, one after the other; the own weapons come when they come.
#include <algorithm>

#include "core/flag.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/effects/fade_between_anb.h"
#include "game/battle/game_manager.h"
#include "game/battle/phase_manager.h"
#include "game/battle/player/create_manager.h"
#include "game/battle/player/design_info.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/arm.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/vehicle/vehicle_move_area.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/projectile.h"
#include "game/battle/weapons/shield.h"
#include "game/battle/weapons/weapon_system.h"
#include "game/content/asset_loading.h"
#include "game/foundation/utility_objects.h"
#include "game/managers/network/quelto_network.h"
#include "game/managers/network/quelto_network_extension.h"
#include "game/managers/services/facebook_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/player_look.h"
#include "game/presentation/sound/audio_mixer_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "io/files.h"
#include "world/template.h"

using CommonDefine::eCombatType, CommonDefine::Team;
using EPos = LandManager::EPos;

static AccountManager& Account() { return AccountManager::Instance(); }

// -- who takes part

static bool IsIn(const std::vector<CJoinedBattlePlayerInfo>& list, int64_t pid) {
    return std::ranges::find(list, pid, &CJoinedBattlePlayerInfo::PlayerPID) != list.end();
}

std::vector<CJoinedBattlePlayerInfo> TeamCreation::GetJoinedBPInfos(ETeam team, int64_t firstPID, int32_t count,
                                                                    const std::vector<int32_t>& weaponIDs) const {
    const std::vector<CJoinedBattlePlayerInfo>& joined = QueltoNetwork::Instance().PlayerList;
    std::vector<CJoinedBattlePlayerInfo> side;
    for (const CJoinedBattlePlayerInfo& one : joined)
        if (one.Team == team && !IsIn(side, one.PlayerPID) && !Me().FindPlayer(one.PlayerPID)) side.push_back(one);
    if (!joined.empty()) return side;
    for (int32_t i = 0; i < count; ++i)  // a battle without a server
        side.push_back({.PlayerPID = firstPID + i,
                        .Team = team,
                        .TeamSlot = 1,
                        .EquipInfos = QueltoNetwork::CreateDummyEquipInfos(weaponIDs)});
    return side;
}

int32_t TeamCreation::GeteEquipID(const std::vector<CBattleEquipInfo>& equips, EEquipSlot slot) {
    const CBattleEquipInfo* item = QueltoNetworkExtension::Get(equips, slot);
    return item ? item->ID : -1;
}

std::shared_ptr<DesignInfo> TeamCreation::Design(const Ref<Object>& object, Team side,
                                                 const std::vector<CBattleEquipInfo>& equips) const {
    const auto id = [&](EEquipSlot slot) { return GeteEquipID(equips, slot); };
    auto design = std::make_shared<DesignInfo>();
    design->gobject = object;
    design->character = m_characterObject;
    design->team = side;
    design->vehicle = id(EEquipSlot::Vehicle);
    design->helmet = id(EEquipSlot::Helmet);
    design->vest = id(EEquipSlot::Armor);
    design->consumable = id(EEquipSlot::Consumable);
    design->weaponList[size_t(eCombatType::WEAPON_1)] = id(EEquipSlot::Weapon1);
    design->weaponList[size_t(eCombatType::WEAPON_2)] = id(EEquipSlot::Weapon2);
    design->weaponList[size_t(eCombatType::WEAPON_3)] = id(EEquipSlot::ThrowWeapon);
    design->weaponList[size_t(eCombatType::SHIELD)] = id(EEquipSlot::Shield);
    return design;
}

// Gives a participant that the factory has built its health, its number and its name.
void TeamCreation::Introduce(NetworkPlayer& one, const CJoinedBattlePlayerInfo& record, ForLesson isTutorial) {
    one.Init(record.EquipInfos);
    one.SetID(record.PlayerPID, record.FacebookUserID, record.FacebookFirstName, record.TeamSlot, isTutorial);
    one.RealTeam = record.Team;
    if (BotOf(record.PlayerPID))
        one.Name = PlayerName(record);
    else if (!record.FacebookUserID.empty())
        GetFacebookName(one, record.FacebookUserID, record.FacebookFirstName);
}

void TeamCreation::GetFacebookName(NetworkPlayer& one, const std::string& facebookID, const std::string& facebookName) {
    if (!facebookName.empty()) {
        one.Name = facebookName;
    } else if (!facebookID.empty()) {
        FacebookManager::Instance().GetUserName(facebookID, {&one, [&one](bool isDone, const std::string& name) {
                                                                 if (isDone) one.Name = name;
                                                             }});
    }
}

void TeamCreation::Enter(NetworkPlayer& one) {
    Me().Enrol(one);
    if (one.Team != Team::TEAM) return;
    FadeBetweenAnB& fade = *one.Host()->Add<FadeBetweenAnB>();
    fade.target = CameraManager::Instance().CamTrans();
    // The vehicle reaches that far into the view, and fills much of it from nearby.
    if (one.Vehicle) fade.attackableDistance += one.Vehicle->Width() / 2 + 12;
}

// For whom no vehicle has come in time: he is out of sight until one does, and joins the fight then.
Routine TeamCreation::JoinLater(Ref<NetworkPlayer> one, std::shared_ptr<DesignInfo> design,
                                CJoinedBattlePlayerInfo record, int index) {
    const auto show = [&one](bool on) {
        one->SetActive(on);
        if (one->Character) one->Character->SetActive(on);
    };
    show(false);
    co_await Until([&one] {
        const Ref<PhaseManager> phases = PhaseManager::Instance_noneCreate();
        return !one || (one->Vehicle && phases && phases->Phase == CommonDefine::ePhase::GAME);
    });
    if (!one) co_return;
    show(true);
    CreateManager& factory = CreateManager::Instance();
    factory.Start(factory.CreateShield(design, one, ASYNC));  // it hangs on the vehicle
    Introduce(*one, record, FOR_MATCH);
    PlaceEnemy(*one, index);
    if (const Ref<VehicleMoveArea> lane = LandManager::Instance().GetMoveArea(one->Vehicle->AreaName)) {
        lane->Play();  // as the others did when the fight began
        one->Vehicle->SetPos(lane->GetFarPosition3D(0.5f));
    }
    Enter(*one);
    PanelIngameProfile::Instance().Join(one);
    one->Ready();
    one->Play();
    one->Vehicle->IsSync = true;
}

// -- the own side

Routine TeamCreation::CreateTeam(Async isAsync, std::vector<int32_t> weaponIDs) {
    const ETeam team = QueltoNetwork::Instance().TEAM;
    const int32_t arena = Account().SelectedArenaID;
    std::vector<CJoinedBattlePlayerInfo> records = GetJoinedBPInfos(team, Account().PID(), 1, weaponIDs);
    const auto own = std::ranges::find(records, Account().PID(), &CJoinedBattlePlayerInfo::PlayerPID);
    if (own != records.end()) std::iter_swap(records.begin(), own);  // the own player has the first seat
    const Ref<VehicleMoveArea> intro = LandManager::Instance().GetMoveArea("intro");
    if (intro) intro->Init(arena, Team::TEAM, VehicleMoveArea::FOR_INTRO);

    const std::vector<Ref<Object>> seats{Me().seats.m_player, Me().seats.m_playerLeft, Me().seats.m_playerRight};
    size_t seat = Me().TeamList.size();  // mates who come during the battle sit beside those who are here
    for (const CJoinedBattlePlayerInfo& record : records) {
        if (seat >= seats.size()) break;
        const Team side = seat == 0 ? Team::USER : Team::TEAM;
        const int index = int(seat);
        const std::shared_ptr<DesignInfo> design = Design(seats[seat++], side, record.EquipInfos);
        co_await CreateManager::Instance().Create(design, CreateManager::SHOWN, isAsync);
        const Ref<NetworkPlayer> one = CreateManager::GetPlayer(*design);
        if (one && !one->Vehicle && index > 0) Me().Start(JoinLater(one, design, record, index));
        if (!one || !one->Vehicle) continue;
        Introduce(*one, record, FOR_MATCH);
        PlaceAtIntro(*one, index, intro);
        Enter(*one);
        if (side == Team::USER) CreateOwnWeapons(record, isAsync);
    }
}

void TeamCreation::PlaceAtIntro(NetworkPlayer& one, int index, const Ref<VehicleMoveArea>& intro) {
    LandManager& land = LandManager::Instance();
    VehicleObject& vehicle = *one.Vehicle;
    vehicle.AreaName = land.Add(one.ID, one.Team, Account().SelectedArenaID);
    vehicle.AreaID = land.GetMoveAreaID("intro");  // all share it until the fight begins
    vehicle.Play(land.GetIntroPos(EPos::Team, index));
    vehicle.PlayMove();
    vehicle.SetBillboard(true);
    if (const Ref<VehicleMoveArea> lane = land.GetMoveArea(vehicle.AreaName)) lane->SetPosX(vehicle._position().x);
    if (intro && one.Character) one.Character->SetDirection(intro->DirectionOriginal());
}

// -- the other side

Routine TeamCreation::CreateEnemy(Async isAsync, ForLesson isTutorial, std::vector<int32_t> weaponIDs) {
    AudioMixerManager::Instance().PlayAudioClip(Me().m_audioIntro, AudioType::Effect, AudioMixerType::Background);
    const std::vector<CJoinedBattlePlayerInfo> records =
        GetJoinedBPInfos(QueltoNetwork::Instance().ENEMY_TEAM, 1, isTutorial ? 4 : 1, weaponIDs);
    for (size_t i = 0; i < records.size(); ++i) {
        const Ref<Object> object = Object::Create(Format("Enmey{0:00}", int(i) + 1));
        const std::shared_ptr<DesignInfo> design = Design(object, Team::ENEMY, records[i].EquipInfos);
        co_await CreateManager::Instance().Create(design, !isTutorial, isAsync);
        const Ref<NetworkPlayer> one = CreateManager::GetPlayer(*design);
        if (one && !one->Vehicle) Me().Start(JoinLater(one, design, records[i], int(i)));
        if (!one || !one->Vehicle) continue;
        Introduce(*one, records[i], isTutorial);
        PlaceEnemy(*one, int(i));
        Enter(*one);
    }
}

void TeamCreation::PlaceEnemy(NetworkPlayer& one, int index) {
    LandManager& land = LandManager::Instance();
    VehicleObject& vehicle = *one.Vehicle;
    const std::string lane = land.Add(one.ID, one.Team, Account().SelectedArenaID);
    vehicle.SetMoveLogic(lane, land.GetMoveAreaID(lane));
    vehicle.Play(land.GetIntroPos(EPos::Enemy, index));
    vehicle.PlayMove();
    const Ref<VehicleMoveArea> area = land.GetMoveArea(lane);
    if (!area) return;
    area->SetPosX(vehicle._position().x);
    if (one.Character) one.Character->SetDirection(area->DirectionOriginal());
}

// -- the own weapons, in front of the lens

void TeamCreation::CreateOwnWeapons(const CJoinedBattlePlayerInfo& record, Async isAsync) {
    std::array<int32_t, 3> ids{}, levels{};
    CreateWeaponForPlayer(record, EEquipSlot::Weapon1, 0, isAsync, ids, levels);
    CreateWeaponForPlayer(record, EEquipSlot::Weapon2, 1, isAsync, ids, levels);
    CreateWeaponForPlayer(record, EEquipSlot::ThrowWeapon, 2, isAsync, ids, levels);
    CreateWeaponForPlayer(record, EEquipSlot::Shield, 3, isAsync, ids, levels);
    if (const Ref<Object> view = FindTemplate("Prefab/DeathView"))
        SetWeapon(eCombatType::DEATH_VIEW, nullptr, nullptr, view, 0);
    for (size_t i = 0; i < ids.size(); ++i)
        CreateForceWeaponForPlayer(eCombatType(int(eCombatType::FORCE_EQUIP_1) + int(i)), ids[i], levels[i], isAsync);
}

void TeamCreation::CreateWeaponForPlayer(const CJoinedBattlePlayerInfo& data, EEquipSlot slot, int index, Async isAsync,
                                         std::array<int32_t, 3>& forcedIDs, std::array<int32_t, 3>& forcedLevels) {
    const CBattleEquipInfo* item = QueltoNetworkExtension::Get(data.EquipInfos, slot);
    if (!item) return;
    if (slot == EEquipSlot::Shield) return LoadShield(*item, isAsync);
    const CRefWeapon* row = DataManager::GetRefWeapon(item->ID);
    const CRefWeaponLVup* level = DataManager::GetRefWeaponLVup(item->ID, item->Level);
    if (!row || !level || Utility::IsOutOfRange(forcedIDs, index)) return;
    LoadWeapon(CommonDefine::EEquipSlot2eCombatType(slot), *row, *level, int(item->UsableCount), isAsync, index);
    if (const auto forced = CommonDefine::GetWeaponEffectValue(level, EEffectType::ChangeWeapon)) {
        forcedIDs[size_t(index)] = forced->Value1;
        forcedLevels[size_t(index)] = forced->Value2;
    }
}

// What a weapon turns into when the server says so. 0: it stays what it is.
void TeamCreation::CreateForceWeaponForPlayer(eCombatType slot, int32_t weaponID, int32_t level, Async isAsync) {
    if (weaponID == 0) {
        if (const Ref<WeaponSystem> system = Me().hands.m_weaponSystem) system->SetWeapon(slot, {});
        return;
    }
    const CRefWeapon* row = DataManager::GetRefWeapon(weaponID);
    const CRefWeaponLVup* levelRow = DataManager::GetRefWeaponLVup(weaponID, level);
    if (row && levelRow) LoadWeapon(slot, *row, *levelRow, 0, isAsync, -1);
}

// Tables name resources that become paths, so only plain names will do.
static std::string AssetOf(const std::string& bundle, const std::string& resource) {
    return Files::IsPlainName(bundle) && Files::IsPlainName(resource) ? Format("{0}^{1}", bundle, resource) : "";
}

// Index: as `HasWeapon` is asked for it; -1: nobody will ask.
void TeamCreation::LoadWeapon(eCombatType slot, const CRefWeapon& row, const CRefWeaponLVup& level, int uses,
                              Async isAsync, int index) {
    const std::string model = AssetOf(row.WeaponAssetID, row.WeaponAssetID);
    if (model.empty()) return;
    const auto arrived = [this, slot, &row, &level, uses, isAsync, index](bool isStandIn, Ref<Object> object,
                                                                          Ref<Object>) {
        const Ref<Weapon> weapon = isStandIn ? Ref<Weapon>() : SetWeapon(slot, &row, &level, object, uses);
        if (!weapon) return;
        weapon->SetArmTexture("arm", m_armTexture);
        if (index >= 0) is_weaponList[size_t(index)] = true;
        const std::string shot = AssetOf(row.WeaponAssetID, weapon->m_strProjectile);
        if (shot.empty()) return;
        const auto loaded = [weapon](bool isShotStandIn, Ref<Object> bolt, Ref<Object>) {
            if (weapon && bolt && !isShotStandIn) weapon->m_orgProjectile = bolt->Get<Projectile>();
        };
        Me().Start(Utility::CoLoadAssetIngame(shot, {}, isAsync, {&Me(), loaded}));
    };
    Me().Start(Utility::CoLoadAssetIngame(model, {}, isAsync, {&Me(), arrived}));
}

// Its stand-in serves until the shield itself has come.
void TeamCreation::LoadShield(const CBattleEquipInfo& item, Async isAsync) {
    const CRefShield* row = DataManager::GetRefShield(item.ID);
    const CRefShieldLVup* level = DataManager::GetRefShieldLVup(item.ID, item.Level);
    const std::string model = row ? AssetOf(row->ShieldAssetID, row->ShieldAssetID) : "";
    if (model.empty() || !level) return;
    const auto arrived = [this, row, level](bool, Ref<Object> object, Ref<Object>) {
        if (const Ref<Weapon> shield = SetShield(eCombatType::SHIELD, row, level, object))
            shield->SetArmTexture("Object201", m_armTexture);
    };
    Me().Start(Utility::CoGetAssetIngame(model, QueltoAssetEnum::Shield, Me().Host(), isAsync, {&Me(), arrived}));
}

// A hidden copy in the own hand.
template <class Kind>
static Ref<Kind> HangUp(const Ref<Arm>& arm, const Ref<Object>& model) {
    if (!model) return {};
    const Ref<Object> copy = model->CopyTemplate();
    copy->SetActive(false);
    copy->SetParent(arm ? arm->m_dummyWeapons : Ref<Object>(), Keep::Local);
    Utility::Reset(copy);
    const Ref<Kind> weapon = copy->Get<Kind>();
    if (!weapon) copy->Destroy();
    return weapon;
}

Ref<Weapon> TeamCreation::SetWeapon(eCombatType slot, const CRefWeapon* row, const CRefWeaponLVup* level,
                                    const Ref<Object>& model, int uses) {
    const Ref<Weapon> weapon = HangUp<Weapon>(Me().hands.m_arm, model);
    if (!weapon) return {};
    weapon->Init(row, level, slot, uses);
    if (const Ref<WeaponSystem> system = Me().hands.m_weaponSystem) system->SetWeapon(slot, weapon);
    return weapon;
}

Ref<Weapon> TeamCreation::SetShield(eCombatType slot, const CRefShield* row, const CRefShieldLVup* level,
                                    const Ref<Object>& model) {
    const Ref<Shield> shield = HangUp<Shield>(Me().hands.m_arm, model);
    const Ref<WeaponSystem> system = Me().hands.m_weaponSystem;
    if (!shield || !system) return {};
    shield->Init(row, level);
    if (const Ref<Weapon> before = system->GetWeapon(slot)) before->Host()->Destroy();
    system->SetWeapon(slot, shield);
    return shield;
}

void TeamCreation::WeaponRespawn(int index) {
    const Ref<WeaponSystem> system = Me().hands.m_weaponSystem;
    if (!system) return;
    system->WeaponRespawn(eCombatType(index));
    system->ClearNotUsing(eCombatType(index));
}
