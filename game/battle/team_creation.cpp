// Creates the players of each team one after the other. The first-person weapons load at the same time.
#include <algorithm>

#include "core/flag.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame.h"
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

// -- player records

static bool IsIn(const std::vector<CJoinedBattlePlayerInfo>& list, int64_t pid) {
    return std::ranges::find(list, pid, &CJoinedBattlePlayerInfo::PlayerPID) != list.end();
}

// Filters the server's list down to one team. A record is left out if its id was already taken or
// if the player is already in the battle, so a later call returns just the newcomers. The order of
// the list is kept, and `CreateTeam` and `CreateEnemy` derive positions from it.
std::vector<CJoinedBattlePlayerInfo> TeamCreation::GetJoinedBPInfos(ETeam team, int64_t firstPID, int32_t count,
                                                                    const std::vector<int32_t>& weapons) const {
    const std::vector<CJoinedBattlePlayerInfo>& joinedPlayers = QueltoNetwork::Instance().PlayerList;
    std::vector<CJoinedBattlePlayerInfo> teamPlayers;
    for (const CJoinedBattlePlayerInfo& player : joinedPlayers)
        if (player.Team == team && !IsIn(teamPlayers, player.PlayerPID) && !Me().FindPlayer(player.PlayerPID))
            teamPlayers.push_back(player);
    // Tests the server's list and not the filtered one. If the server sent a list but this team
    // has nobody new in it, the result stays empty instead of being filled with dummies.
    if (!joinedPlayers.empty()) return teamPlayers;
    for (int32_t i = 0; i < count; ++i)  // creates the players of a battle without a server
        teamPlayers.push_back({.PlayerPID = firstPID + i,
                               .Team = team,
                               .TeamSlot = 1,
                               .EquipInfos = QueltoNetwork::CreateDummyEquipInfos(weapons)});
    return teamPlayers;
}

int32_t TeamCreation::GeteEquipID(const std::vector<CBattleEquipInfo>& equips, EEquipSlot slot) {
    const CBattleEquipInfo* item = QueltoNetworkExtension::Get(equips, slot);
    return item ? item->ID : -1;
}

std::shared_ptr<DesignInfo> TeamCreation::Design(const Ref<Object>& playerObject, Team team,
                                                 const std::vector<CBattleEquipInfo>& equips) const {
    const auto equipID = [&](EEquipSlot slot) { return GeteEquipID(equips, slot); };
    auto design = std::make_shared<DesignInfo>();
    design->gobject = playerObject;
    design->character = m_characterObject;
    design->team = team;
    design->vehicle = equipID(EEquipSlot::Vehicle);
    design->helmet = equipID(EEquipSlot::Helmet);
    design->vest = equipID(EEquipSlot::Armor);
    design->consumable = equipID(EEquipSlot::Consumable);
    // The list is indexed by combat type and not by equipment slot, so the throw weapon goes to
    // the third weapon's place. An empty slot leaves -1 there.
    design->weaponList[size_t(eCombatType::WEAPON_1)] = equipID(EEquipSlot::Weapon1);
    design->weaponList[size_t(eCombatType::WEAPON_2)] = equipID(EEquipSlot::Weapon2);
    design->weaponList[size_t(eCombatType::WEAPON_3)] = equipID(EEquipSlot::ThrowWeapon);
    design->weaponList[size_t(eCombatType::SHIELD)] = equipID(EEquipSlot::Shield);
    return design;
}

// Sets health, id and name of a new player.
void TeamCreation::InitFromRecord(NetworkPlayer& player, const CJoinedBattlePlayerInfo& record, ForLesson isTutorial) {
    player.Init(record.EquipInfos);
    player.SetID(record.PlayerPID, record.FacebookUserID, record.FacebookFirstName, record.TeamSlot, isTutorial);
    // Keeps the server's team. The design's team is relative to the local player instead: USER,
    // TEAM or ENEMY.
    player.RealTeam = record.Team;
    // Bots are tested first, so `GetFacebookName` isn't called for them. A player without a bot
    // profile or a Facebook id gets no name here.
    if (BotProfileOf(record.PlayerPID))
        player.Name = PlayerName(record);
    else if (!record.FacebookUserID.empty())
        GetFacebookName(player, record.FacebookUserID, record.FacebookFirstName);
}

// Takes the name at once if the record has it. Otherwise the name arrives later through the
// callback, and if the lookup fails, the player keeps the name it had.
void TeamCreation::GetFacebookName(NetworkPlayer& player, const std::string& facebookID,
                                   const std::string& facebookName) {
    if (!facebookName.empty()) {
        player.Name = facebookName;
    } else if (!facebookID.empty()) {
        FacebookManager::Instance().GetUserName(facebookID, {&player, [&player](bool isDone, const std::string& name) {
                                                                 if (isDone) player.Name = name;
                                                             }});
    }
}

void TeamCreation::AddToBattle(NetworkPlayer& player) {
    Me().AddPlayer(player);
    // Only teammates get the fade. The local player is on team USER and the enemies on ENEMY, so
    // both stop here.
    if (player.Team != Team::TEAM) return;
    FadeBetweenAnB& fade = *player.Host()->Add<FadeBetweenAnB>();
    fade.target = CameraManager::Instance().CamTrans();
}

// Adds a player whose vehicle didn't load in time. Hides the player until the vehicle has loaded and the fight runs.
Routine TeamCreation::JoinLater(Ref<NetworkPlayer> player, std::shared_ptr<DesignInfo> design,
                                CJoinedBattlePlayerInfo record, int index) {
    const auto showPlayer = [&player](bool on) {
        player->SetActive(on);
        if (player->Character) player->Character->SetActive(on);
    };
    showPlayer(false);
    co_await Until([&player] {
        const Ref<PhaseManager> phases = PhaseManager::Instance_noneCreate();
        return !player || (player->Vehicle && phases && phases->Phase == CommonDefine::ePhase::GAME);
    });
    if (!player) co_return;
    showPlayer(true);
    CreateManager& factory = CreateManager::Instance();
    factory.Start(factory.CreateShield(design, player, ASYNC));  // not created earlier, because it needs the vehicle
    InitFromRecord(*player, record, FOR_MATCH);
    // Must follow `InitFromRecord`, because the lane is registered under the player's id.
    // Teammates come this way too, since the fight runs by now and the shared intro lane isn't
    // used.
    PlaceInOwnLane(*player, index);
    if (const Ref<VehicleMoveArea> lane = LandManager::Instance().GetMoveArea(player->Vehicle->AreaName)) {
        lane->Play();  // the other lanes were started with the fight
        // Replaces the intro position that `PlaceInOwnLane` has just given the vehicle.
        player->Vehicle->SetPos(lane->GetFarPosition3D(0.5f));
    }
    AddToBattle(*player);
    PanelIngameProfile::Instance().AddBadge(player);
    player->Ready();
    player->Play();
    player->Vehicle->IsSync = true;
}

// -- the local player's team

Routine TeamCreation::CreateTeam(Async isAsync, std::vector<int32_t> weapons) {
    const ETeam team = QueltoNetwork::Instance().TEAM;
    const int32_t arena = Account().SelectedArenaID;
    std::vector<CJoinedBattlePlayerInfo> records = GetJoinedBPInfos(team, Account().PID(), 1, weapons);
    const auto ownRecord = std::ranges::find(records, Account().PID(), &CJoinedBattlePlayerInfo::PlayerPID);
    // Swaps instead of sorting: ids 7, 9, own become own, 9, 7. If the local player is already in
    // the battle, the record isn't found and the order stays.
    if (ownRecord != records.end()) std::iter_swap(records.begin(), ownRecord);  // the local player has the first seat
    const Ref<VehicleMoveArea> introLane = LandManager::Instance().GetMoveArea("intro");
    if (introLane) introLane->Init(arena, Team::TEAM, VehicleMoveArea::FOR_INTRO);

    // Three seats are the limit of a team. Seat 0 is the local player's, and further records are
    // dropped when the seats run out.
    const std::vector<Ref<Object>> seats{Me().seats.m_player, Me().seats.m_playerLeft, Me().seats.m_playerRight};
    size_t seatIndex = Me().TeamList.size();  // after the players who already have seats
    for (const CJoinedBattlePlayerInfo& record : records) {
        if (seatIndex >= seats.size()) break;
        const Team seatTeam = seatIndex == 0 ? Team::USER : Team::TEAM;
        const int index = int(seatIndex);
        // The seat counts as used from here on, even if the creation fails, so the later players
        // keep their positions.
        const std::shared_ptr<DesignInfo> design = Design(seats[seatIndex++], seatTeam, record.EquipInfos);
        co_await CreateManager::Instance().Create(design, CreateManager::SHOWN, isAsync);
        const Ref<NetworkPlayer> player = CreateManager::GetPlayer(*design);
        // The record and the reference to the design are copied into the routine, which runs on
        // after `records` is gone. The local player at index 0 isn't handed over.
        if (player && !player->Vehicle && index > 0) Me().Start(JoinLater(player, design, record, index));
        if (!player || !player->Vehicle) continue;
        InitFromRecord(*player, record, FOR_MATCH);
        PlaceAtIntro(*player, index, introLane);
        AddToBattle(*player);
        if (seatTeam == Team::USER) CreateOwnWeapons(record, isAsync);
    }
}

void TeamCreation::PlaceAtIntro(NetworkPlayer& player, int index, const Ref<VehicleMoveArea>& introLane) {
    LandManager& land = LandManager::Instance();
    VehicleObject& vehicle = *player.Vehicle;
    // Two lanes are in play: the vehicle gets the name of its own lane, which is registered here,
    // but the area id of the intro lane, where the team is together for now.
    vehicle.AreaName = land.Add(player.ID, player.Team, Account().SelectedArenaID);
    vehicle.AreaID = land.GetMoveAreaID("intro");  // shared by the team during the intro
    vehicle.Play(land.GetIntroPos(EPos::Team, index));
    vehicle.PlayMove();
    vehicle.SetBillboard(true);
    // Read after `Play`, which was given the intro position, so that the player's own lane lines
    // up with where the vehicle now is.
    if (const Ref<VehicleMoveArea> lane = land.GetMoveArea(vehicle.AreaName)) lane->SetPosX(vehicle._position().x);
    if (introLane && player.Character) player.Character->SetDirection(introLane->DirectionOriginal());
}

// -- the enemies

Routine TeamCreation::CreateEnemy(Async isAsync, ForLesson isTutorial, std::vector<int32_t> weapons) {
    AudioMixerManager::Instance().PlayAudioClip(Me().m_audioIntro, AudioType::Effect, AudioMixerType::Background);
    // The id 1 and the number of enemies matter only when the server's list is empty. A lesson
    // then gets four enemies with the ids 1 to 4, other battles one.
    const std::vector<CJoinedBattlePlayerInfo> records =
        GetJoinedBPInfos(QueltoNetwork::Instance().ENEMY_TEAM, 1, isTutorial ? 4 : 1, weapons);
    for (size_t i = 0; i < records.size(); ++i) {
        const Ref<Object> object = Object::Create(Format("Enmey{0:00}", int(i) + 1));
        const std::shared_ptr<DesignInfo> design = Design(object, Team::ENEMY, records[i].EquipInfos);
        // The second argument is where `CreateTeam` passes `SHOWN`. In a lesson it is false, and
        // the lesson itself decides later which enemies are active.
        co_await CreateManager::Instance().Create(design, !isTutorial, isAsync);
        const Ref<NetworkPlayer> player = CreateManager::GetPlayer(*design);
        if (player && !player->Vehicle) Me().Start(JoinLater(player, design, records[i], int(i)));
        if (!player || !player->Vehicle) continue;
        InitFromRecord(*player, records[i], isTutorial);
        PlaceInOwnLane(*player, int(i));
        AddToBattle(*player);
    }
}

// Used for the enemies and for teammates who join late. Needs the vehicle and the id to be set
// already. The lane is registered first, because `SetMoveLogic` takes its name and id.
void TeamCreation::PlaceInOwnLane(NetworkPlayer& player, int index) {
    LandManager& land = LandManager::Instance();
    VehicleObject& vehicle = *player.Vehicle;
    const std::string laneName = land.Add(player.ID, player.Team, Account().SelectedArenaID);
    vehicle.SetMoveLogic(laneName, land.GetMoveAreaID(laneName));
    vehicle.Play(land.GetIntroPos(EPos::Enemy, index));
    vehicle.PlayMove();
    const Ref<VehicleMoveArea> lane = land.GetMoveArea(laneName);
    if (!lane) return;
    lane->SetPosX(vehicle._position().x);
    if (player.Character) player.Character->SetDirection(lane->DirectionOriginal());
}

// -- first-person weapons

void TeamCreation::CreateOwnWeapons(const CJoinedBattlePlayerInfo& record, Async isAsync) {
    // Starts with zeros, and 0 means that there is no forced weapon. Entry i belongs to the weapon
    // with index i.
    std::array<int32_t, 3> forcedIDs{}, forcedLevels{};  // of the weapons that the server can force the player to use
    CreateWeaponForPlayer(record, EEquipSlot::Weapon1, 0, isAsync, forcedIDs, forcedLevels);
    CreateWeaponForPlayer(record, EEquipSlot::Weapon2, 1, isAsync, forcedIDs, forcedLevels);
    CreateWeaponForPlayer(record, EEquipSlot::ThrowWeapon, 2, isAsync, forcedIDs, forcedLevels);
    // The shield is loaded before the index is looked at, so the 3 isn't used to index the arrays,
    // which have three entries.
    CreateWeaponForPlayer(record, EEquipSlot::Shield, 3, isAsync, forcedIDs, forcedLevels);
    if (const Ref<Object> deathView = FindTemplate("Prefab/DeathView"))
        SetWeapon(eCombatType::DEATH_VIEW, nullptr, nullptr, deathView, 0);
    // Must come after the four calls above, which fill the arrays. The slots are counted up from
    // `FORCE_EQUIP_1`, so the three force slots have to stay consecutive in the enum.
    for (size_t i = 0; i < forcedIDs.size(); ++i)
        CreateForceWeaponForPlayer(eCombatType(int(eCombatType::FORCE_EQUIP_1) + int(i)), forcedIDs[i], forcedLevels[i],
                                   isAsync);
}

void TeamCreation::CreateWeaponForPlayer(const CJoinedBattlePlayerInfo& data, EEquipSlot slot, int index, Async isAsync,
                                         std::array<int32_t, 3>& forcedIDs, std::array<int32_t, 3>& forcedLevels) {
    const CBattleEquipInfo* item = QueltoNetworkExtension::Get(data.EquipInfos, slot);
    if (!item) return;
    // Shields have tables and a loader of their own, so they must leave before the weapon lookup.
    if (slot == EEquipSlot::Shield) return LoadShield(*item, isAsync);
    const CRefWeapon* row = DataManager::GetRefWeapon(item->ID);
    const CRefWeaponLVup* level = DataManager::GetRefWeaponLVup(item->ID, item->Level);
    // Also covers `is_weaponList`, which `LoadWeapon` indexes with the same number and which has
    // three entries as well.
    if (!row || !level || Utility::IsOutOfRange(forcedIDs, index)) return;
    LoadWeapon(CommonDefine::EEquipSlot2eCombatType(slot), *row, *level, int(item->UsableCount), isAsync, index);
    // The effect's first value is the id of the forced weapon and the second its level. An item
    // without this effect leaves zeros, and `CreateOwnWeapons` then has the force slot cleared.
    if (const auto forcedWeapon = CommonDefine::GetWeaponEffectValue(level, EEffectType::ChangeWeapon)) {
        forcedIDs[size_t(index)] = forcedWeapon->Value1;
        forcedLevels[size_t(index)] = forcedWeapon->Value2;
    }
}

// Loads a weapon that the server can force the player to use. If `weaponID` is 0, clears the slot instead.
void TeamCreation::CreateForceWeaponForPlayer(eCombatType slot, int32_t weaponID, int32_t level, Async isAsync) {
    if (weaponID == 0) {
        if (const Ref<WeaponSystem> weaponSystem = Me().hands.m_weaponSystem) weaponSystem->SetWeapon(slot, {});
        return;
    }
    const CRefWeapon* row = DataManager::GetRefWeapon(weaponID);
    const CRefWeaponLVup* levelRow = DataManager::GetRefWeaponLVup(weaponID, level);
    // Starts with 0 remaining uses, and the -1 keeps the weapon out of `IsWeaponLoaded`.
    if (row && levelRow) LoadWeapon(slot, *row, *levelRow, 0, isAsync, -1);
}

// Returns the name under which a bundle's asset is loaded. Empty if a name is empty or contains a slash, which could
// lead out of the assets' folder.
static std::string AssetNameOf(const std::string& bundle, const std::string& resource) {
    // A bundle "gun" with the resource "shot" gives "gun^shot". Callers treat the empty result as
    // a reason not to load.
    return Files::IsSafeName(bundle) && Files::IsSafeName(resource) ? Format("{0}^{1}", bundle, resource) : "";
}

// `index` is the weapon's index for `IsWeaponLoaded`, or -1 for weapons that only the server selects.
void TeamCreation::LoadWeapon(eCombatType slot, const CRefWeapon& row, const CRefWeaponLVup& level, int remainingUses,
                              Async isAsync, int index) {
    const std::string modelAsset = AssetNameOf(row.WeaponAssetID, row.WeaponAssetID);
    if (modelAsset.empty()) return;
    // `row` and `level` are captured by reference and used after this method has returned. They
    // must therefore be rows that live on in the tables of `DataManager`, not local copies.
    const auto onModelLoaded = [this, slot, &row, &level, remainingUses, isAsync, index](
                                   bool isPlaceholder, Ref<Object> model, Ref<Object>) {
        // A placeholder isn't attached, so the slot stays without this weapon until the real model
        // is there.
        const Ref<Weapon> weapon = isPlaceholder ? Ref<Weapon>() : SetWeapon(slot, &row, &level, model, remainingUses);
        if (!weapon) return;
        weapon->SetArmTexture("arm", m_armTexture);
        // Set as soon as the model is attached. The projectile may still be loading then, so
        // `IsWeaponLoaded` says nothing about it.
        if (index >= 0) is_weaponList[size_t(index)] = true;
        const Ref<PanelIngame> display = Me().PanelIngameUI();  // the fight may have begun without this weapon
        display->SetWeaponMagazine();
        display->SetThrowWeaponMagazine();
        // The projectile can't be requested together with the model, because its name is stored in
        // the weapon component. It comes from the same bundle.
        const std::string shotAsset = AssetNameOf(row.WeaponAssetID, weapon->m_strProjectile);
        if (shotAsset.empty()) return;
        const auto onProjectileLoaded = [weapon](bool isShotPlaceholder, Ref<Object> shotObject, Ref<Object>) {
            if (weapon && shotObject && !isShotPlaceholder) weapon->m_orgProjectile = shotObject->Get<Projectile>();
        };
        Me().Start(Utility::CoLoadAssetIngame(shotAsset, {}, isAsync, {&Me(), onProjectileLoaded}));
    };
    Me().Start(Utility::CoLoadAssetIngame(modelAsset, {}, isAsync, {&Me(), onModelLoaded}));
}

// Uses a placeholder until the shield's model has loaded.
void TeamCreation::LoadShield(const CBattleEquipInfo& item, Async isAsync) {
    const CRefShield* row = DataManager::GetRefShield(item.ID);
    const CRefShieldLVup* level = DataManager::GetRefShieldLVup(item.ID, item.Level);
    const std::string modelAsset = row ? AssetNameOf(row->ShieldAssetID, row->ShieldAssetID) : "";
    if (modelAsset.empty() || !level) return;
    // Ignores whether the model is a placeholder. Each model that arrives takes the same way
    // through `SetShield`, which replaces the one before.
    const auto onModelLoaded = [this, row, level](bool, Ref<Object> model, Ref<Object>) {
        Me().Start(SetShieldWhenLowered(row, level, model));
    };
    Me().Start(
        Utility::CoGetAssetIngame(modelAsset, QueltoAssetEnum::Shield, Me().Host(), isAsync, {&Me(), onModelLoaded}));
}

// Waits, because replacing a raised placeholder would leave the hand empty, and the shield raised on the server.
Routine TeamCreation::SetShieldWhenLowered(const CRefShield* row, const CRefShieldLVup* level, Ref<Object> model) {
    co_await Until([this] { return !Me().m_weapon || Me().m_weapon->CombatType() != eCombatType::SHIELD; });
    if (const Ref<Weapon> shield = SetShield(eCombatType::SHIELD, row, level, model))
        shield->SetArmTexture("Object201", m_armTexture);
}

// Attaches a hidden copy of the model to the first-person arm.
template <class WeaponClass>
static Ref<WeaponClass> AttachToArm(const Ref<Arm>& arm, const Ref<Object>& model) {
    if (!model) return {};
    const Ref<Object> copy = model->CopyTemplate();
    copy->SetActive(false);
    copy->SetParent(arm ? arm->m_dummyWeapons : Ref<Object>(), Keep::Local);
    Utility::Reset(copy);
    const Ref<WeaponClass> weapon = copy->Get<WeaponClass>();
    // A model without the expected component is of no use as a weapon. Its copy is removed, or it
    // would stay on the arm unseen.
    if (!weapon) copy->Destroy();
    return weapon;
}

// `row` and `level` are null for the death view. Returns nothing if the model is missing or has no
// weapon component, and `LoadWeapon` then doesn't mark the weapon as loaded.
Ref<Weapon> TeamCreation::SetWeapon(eCombatType slot, const CRefWeapon* row, const CRefWeaponLVup* level,
                                    const Ref<Object>& model, int remainingUses) {
    const Ref<Weapon> weapon = AttachToArm<Weapon>(Me().hands.m_arm, model);
    if (!weapon) return {};
    weapon->Init(row, level, slot, remainingUses);
    if (const Ref<WeaponSystem> weaponSystem = Me().hands.m_weaponSystem) weaponSystem->SetWeapon(slot, weapon);
    return weapon;
}

Ref<Weapon> TeamCreation::SetShield(eCombatType slot, const CRefShield* row, const CRefShieldLVup* level,
                                    const Ref<Object>& model) {
    const Ref<Shield> shield = AttachToArm<Shield>(Me().hands.m_arm, model);
    const Ref<WeaponSystem> weaponSystem = Me().hands.m_weaponSystem;
    if (!shield || !weaponSystem) return {};
    shield->Init(row, level);
    // Looked up before the new shield takes the slot, as `GetWeapon` would return the new one
    // afterwards. The old object has to go, or both would stay attached to the arm.
    if (const Ref<Weapon> oldShield = weaponSystem->GetWeapon(slot)) oldShield->Host()->Destroy();
    weaponSystem->SetWeapon(slot, shield);
    return shield;
}

// `index` is the number of an `eCombatType`, not the index of `IsWeaponLoaded`.
void TeamCreation::WeaponRespawn(int index) {
    const Ref<WeaponSystem> weaponSystem = Me().hands.m_weaponSystem;
    if (!weaponSystem) return;
    weaponSystem->WeaponRespawn(eCombatType(index));
    weaponSystem->ClearNotUsing(eCombatType(index));
}
