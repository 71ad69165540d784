/*
 * Fills one slot of the versus screen with a player's name, flag, photo, equipment icons and a
 * dressed rider on a vehicle. Init stores a copy of the player, sets the texts and pictures, and
 * then starts a routine that builds the models below the slot's camera; Play and Change switch
 * what is visible and run the clips. Flag, photo and models arrive later through callbacks, so the
 * slot remembers whom it shows and what it is loading, in order to ignore or cancel answers that
 * no longer fit. OnWake has to collect the icon cells before Init can fill them.
 */
#include "game/lobby/match/ui_matching_slot.h"

#include <algorithm>

#include "core/flag.h"
#include "core/text.h"
#include "game/battle/rider/armor.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/content/asset_loading.h"
#include "game/content/asset_manager.h"
#include "game/content/quelto_asset_enum.h"
#include "game/foundation/utility_objects.h"
#include "game/kit/items.h"
#include "game/kit/pictures.h"
#include "game/lobby/match/main_manager.h"
#include "game/lobby/match/outgame_camera_manager.h"
#include "game/managers/services/facebook_manager.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/equipment_manager.h"
#include "game/managers/state/player_look.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/common_define.h"
#include "game/screens/screen_assets.h"
#include "ui/stage.h"

COMPONENT(UIMatchingSlot, MonoBehaviourObject)

static constexpr Vector3 POSITION{0.5f, -10.81f, 22}, ANGLES{0, 180, 0};  // the character's place on the stage

// Turns on both grade marks whatever the item's grade is, so a call with true must be followed by
// SetEquipImage, which picks the right one.
void UIMatchingSlot::CEquip::SetActive(bool isActive) {
    Show(Icon, isActive);
    Show(GradeEpic, isActive);
    Show(GradeLegend, isActive);
}

void UIMatchingSlot::OnWake() {
    m_equips.clear();
    for (const Ref<Object>& holder : equips) {
        // A skipped holder takes no place in m_equips. ShowEquips addresses the cells by number,
        // so the numbers match those in `equips` only if no holder before them is null.
        if (!holder) continue;
        const auto findPart = [&](const char* name) { return Utility::FindChildByName(holder, name); };
        CEquip cell;
        if (const Ref<Object> icon = findPart("Texture")) cell.Icon = icon->Get<Picture>();
        if (const Ref<Object> frame = findPart("Grade")) cell.GradeEpic = frame->Get<Sprite>();
        cell.GradeLegend = findPart("EffectGradeLegend");
        Show(cell.GradeLegend, false);
        m_equips.push_back(cell);
    }
    // If Play ran before this object woke, it has already chosen what is visible, and hiding
    // everything here would undo that.
    if (m_state != PanelMatching::PlayerState::NONE) return;
    Show(waiting, false);
    Utility::SetActive(playerDataList, false);
    Show(texFlag, false);
}

// -- the player

void UIMatchingSlot::Init(const CJoinedBattlePlayerInfo& player, const Ref<Object>& riderTemplate, bool isMyTeam) {
    // Stored first, because ShowPlayer, ItemIn and the modelling routine read the player from here
    // and not from the argument.
    m_playerInfo = player;
    ShowPlayer();
    // Comes after ShowPlayer, which puts in the default photo and would otherwise overwrite the
    // picture that the lobby already holds.
    if (Ref<MainManager> lobby = MainManager::Instance_noneCreate())
        if (const Ref<Texture> picture = lobby->GetMatchTexture(player.PlayerPID)) SetPhotoTexture(picture);

    const OutgameCameraManager& cameras = OutgameCameraManager::Instance();
    const auto& teamCameras = isMyTeam ? cameras.MatchingTeamCameraList : cameras.MatchingEnemyCameraList;
    // A slot number beyond the team's camera list leaves m_camera null. The slot then has no
    // character, but its texts and icons still work.
    m_camera = size_t(index) < teamCameras.size() ? teamCameras[size_t(index)] : Ref<Object>();
    if (m_camera) {
        if (const Ref<Stage> stage = m_camera->Above<Stage>()) stage->SetPicture(texModel);
        Restart("CreateModeling", CreateModeling(Object::Create("figure", m_camera), riderTemplate, isMyTeam));
    }
    ShowEquips();
}

// The default photo goes in first and stays if the player is neither a bot nor linked to Facebook,
// or if the download fails. A bot takes its country and photo from its profile instead of the
// player record.
void UIMatchingSlot::ShowPlayer() {
    const CJoinedBattlePlayerInfo& player = *m_playerInfo;
    const CRefAIProfile* bot = BotProfileOf(player.PlayerPID);
    FacebookManager& social = FacebookManager::Instance();
    SetName(PlayerName(player));
    SetFlag(bot ? bot->CountryCode : player.CountryCode);
    SetPhotoTexture(social.DefaultTexture());
    if (bot)
        SetPhoto(bot->ImgAsset);
    else if (!player.FacebookUserID.empty())
        social.GetUserProfileTexture(player.FacebookUserID, {this, &UIMatchingSlot::GetProfile});
}

void UIMatchingSlot::SetFlag(const std::string& countryCode) {
    texFlag->SetTexture({});
    // The returned name is kept so that Stop can cancel the request.
    m_flagName = FetchFlag(countryCode, {this, &UIMatchingSlot::SetFlagTexture});
}

void UIMatchingSlot::SetFlagTexture(bool isPlaceholder, const std::string&, Ref<Texture> flag) {
    Show(texFlag);
    texFlag->SetTexture(flag);
    // After a placeholder the name stays, because the real flag is still on its way and Stop must
    // be able to cancel it.
    if (!isPlaceholder) m_flagName.clear();
}

void UIMatchingSlot::SetPhoto(const std::string& address) {
    if (address.empty()) return;
    Restart("CoLoadPhoto", Utility::CoDownloadImage(address, [this](Ref<Texture> picture) {
                // A failed download yields null, and the photo shown so far stays.
                if (picture) SetPhotoTexture(picture);
            }));
}

void UIMatchingSlot::GetProfile(bool isSuccess, Ref<Texture> picture, std::string socialID) {
    // The slot may have been emptied or given to another player while the request ran, so the
    // answer counts only if its ID matches the present player.
    if (isSuccess && m_playerInfo && m_playerInfo->FacebookUserID == socialID) SetPhotoTexture(picture);
}

// -- state

float UIMatchingSlot::Play(PanelMatching::PlayerState state, PanelMatching::ViewType view) {
    m_state = state;
    const bool isOnline = state == PanelMatching::PlayerState::ONLINE;
    Show(waiting, state == PanelMatching::PlayerState::OFFLINE);
    Utility::SetActive(playerDataList, isOnline);
    Show(texFlag, isOnline);
    // Goes from the last child to the first, so that the loop reaches each child whether or not
    // Destroy takes it out of the list at once.
    if (state == PanelMatching::PlayerState::OFFLINE && m_camera)
        for (int i = m_camera->Count() - 1; i >= 0; --i) m_camera->Child(i)->Destroy();
    // Only a slot with a player in it goes on to the intro; the other states have nothing to wait
    // for.
    if (!isOnline) return 0;
    Show(youObject, m_playerInfo && m_playerInfo->PlayerPID == AccountManager::Instance().PID());
    const Ref<ClipPlayer> player = _animation();
    const Ref<ClipState> intro =
        player ? player->Play(view == PanelMatching::ViewType::EQUIPMENT ? "MatchingSlotIntroEquiped"
                                                                         : "MatchingSlotIntroVehicle")
               : Ref<ClipState>();
    // Also 0 if there is no clip player or it returns no state for the intro.
    return intro ? intro->Length() : 0;
}

void UIMatchingSlot::Change(PanelMatching::ViewType view) {
    if (const Ref<ClipPlayer> player = _animation())
        player->Play(view == PanelMatching::ViewType::EQUIPMENT ? "MatchingSlotShowEquiped"
                                                                : "MatchingSlotShowVehicle");
}

void UIMatchingSlot::Stop() {
    // StopAll ends the routines, but the flag request isn't one of them and has to be cancelled
    // with the same name and callback it was made with.
    StopAll();
    if (!m_flagName.empty())
        AssetManager::Instance().CancelReserve(m_flagName, delegateImageLoading(this, &UIMatchingSlot::SetFlagTexture));
    m_flagName.clear();
}

// -- equipment

const CBattleEquipInfo* UIMatchingSlot::ItemIn(EEquipSlot slot) const {
    // The result points into m_playerInfo, so it is valid only until Init or Remove changes the
    // player. If two entries name the same slot, the first wins.
    if (!m_playerInfo) return nullptr;
    const auto found = std::ranges::find(m_playerInfo->EquipInfos, slot, &CBattleEquipInfo::Slot);
    return found == m_playerInfo->EquipInfos.end() ? nullptr : &*found;
}

// Cell numbers are fixed: 0 and 1 for the two weapons, 2 for the thrown weapon, 3 for armour. The
// size checks let a slot with fewer cells show just those it has.
void UIMatchingSlot::ShowEquips() {
    const auto weaponRow = [&](EEquipSlot slot) {
        const CBattleEquipInfo* item = ItemIn(slot);
        return item ? DataManager::GetRefWeapon(item->ID) : nullptr;
    };
    const auto showWeapon = [&](size_t i, EEquipSlot slot) {
        if (i >= m_equips.size()) return;
        // Without an item or a table row, the image name is empty and the grade falls back to 1.
        const CRefWeapon* row = weaponRow(slot);
        SetEquipImage(m_equips[i], QueltoAssetEnum::IconWeapon, row ? Format("IconWeapon^{0}", row->WeaponAssetID) : "",
                      row ? row->Grade : 1);
    };
    showWeapon(0, EEquipSlot::Weapon1);
    showWeapon(1, EEquipSlot::Weapon2);
    // Armour has its own table and icon kind, so it can't go through showWeapon.
    if (m_equips.size() > 3) {
        const CBattleEquipInfo* item = ItemIn(EEquipSlot::Armor);
        const CRefArmor* row = item ? DataManager::GetRefArmor(item->ID) : nullptr;
        SetEquipImage(m_equips[3], QueltoAssetEnum::IconArmor, row ? Format("IconArmor^{0}", row->ArmorAssetID) : "",
                      row ? row->Grade : 1);
    }
    const CBattleEquipInfo* thrownWeapon = ItemIn(EEquipSlot::ThrowWeapon);
    // Used up means that something is equipped, its look is marked as hidden if unowned, and none
    // are left. An empty slot isn't used up: it goes through showWeapon with an empty name.
    const bool isUsedUp = thrownWeapon && ItemLook::Of(thrownWeapon->ID).isHiddenIfUnowned && thrownWeapon->Count == 0;
    Show(objThrowWeaponLimitedEmpty, isUsedUp);
    // Must come before showWeapon, since SetActive(true) shows both grade marks and showWeapon
    // then hides what doesn't apply.
    if (m_equips.size() > 2) m_equips[2].SetActive(!isUsedUp);
    if (!isUsedUp) showWeapon(2, EEquipSlot::ThrowWeapon);
}

void UIMatchingSlot::SetEquipImage(CEquip& cell, const QueltoAssetEnum& assetKind, const std::string& name,
                                   int32_t grade) {
    ShowImage(cell.Icon, name, assetKind);
    // Rare and Epic share one tinted sprite, Legend has an effect object of its own, and other
    // grades show neither.
    const bool isColored = grade == int32_t(EEquipGrade::Rare) || grade == int32_t(EEquipGrade::Epic);
    // The colour table starts at Rare, so Rare reads entry 0. The isColored check also protects
    // the index, which would be negative for a grade below Rare.
    if (isColored) cell.GradeEpic->SetTint(EquipmentManager::EquipGradeColor[grade - int32_t(EEquipGrade::Rare)]);
    Show(cell.GradeEpic, isColored);
    Show(cell.GradeLegend, grade == int32_t(EEquipGrade::Legend));
}

// -- the character

static void PlaceOnStage(const Ref<Object>& model, const Ref<Object>& parent) {
    model->SetParent(parent, Keep::Local);
    // Position and angles are relative to the parent, so they are set after it.
    model->SetLocalPosition(POSITION);
    model->SetLocalAngles(ANGLES);
}

// Hangs the item below the rider's node of the given name. If several nodes match, the item moves
// from one to the next and ends up at the last one found.
void UIMatchingSlot::AttachEquipment(const Ref<Object>& rider, std::string_view nodeName, const Ref<Object>& item) {
    if (!rider || !item) return;
    std::vector<Ref<Object>> parents;  // found before attaching the item, which may contain a node of the same name
    Utility::DeepFind(rider, std::function<void(Ref<Object>)>([&](Ref<Object> part) {
                          if (part->name == nodeName) parents.push_back(part);
                      }));
    for (Ref<Object> parent : parents) {
        // A helmet goes one level deeper, into the node's first child if it has one. The
        // comparison with `item` keeps the helmet from becoming its own parent.
        if (nodeName == "Dummy helm" && parent->Count() > 0 && parent->Child(0) != item) parent = parent->Child(0);
        item->SetParent(parent, Keep::Local);
        Utility::Reset(item);
    }
}

// Models may load late. Emptying the slot destroys `figure`, which cancels the callbacks that are bound to it.
Routine UIMatchingSlot::CreateModeling(Ref<Object> figure, Ref<Object> riderTemplate, bool isMyTeam) {
    // An empty slot gives ID 0. Each row is tested before use, so a part without a row is left
    // out.
    const auto equippedID = [this](EEquipSlot slot) {
        const CBattleEquipInfo* item = ItemIn(slot);
        return item ? item->ID : 0;
    };
    const CRefWeapon* weaponRow = DataManager::GetRefWeapon(equippedID(EEquipSlot::Weapon1));
    const CRefHelmet* helmetRow = DataManager::GetRefHelmet(equippedID(EEquipSlot::Helmet));
    const CRefArmor* armorRow = DataManager::GetRefArmor(equippedID(EEquipSlot::Armor));
    const CRefVehicle* vehicleRow = DataManager::GetRefVehicle(equippedID(EEquipSlot::Vehicle));
    struct Parts {
        Ref<Object> rider, vehicle, helmet, weapon, armor;
    };
    // Shared with the callbacks, which can run after a wait has timed out or this routine has
    // ended. Whichever runs later sees the parts that exist by then.
    const auto parts = std::make_shared<Parts>();
    // Without a template there is no rider: the vehicle still appears, but helmet, weapon and
    // armour are dropped in their callbacks.
    if (riderTemplate) {
        PlaceOnStage(parts->rider = riderTemplate->Copy(figure), figure);
        if (const Ref<CharacterObject> rider = parts->rider->Get<CharacterObject>())
            rider->SetID(m_playerInfo->PlayerPID);
    }
    // Happens before anything hangs from the rider, so helmet, weapon and armour keep their own
    // look. The vehicle is painted separately in seatRider.
    if (parts->rider && !isMyTeam) Utility::PaintAsEnemy(parts->rider);

    // Needs parts->vehicle to be set. A vehicle without a rider still gets its materials, colours
    // and idle motion.
    const auto seatRider = [parts, isMyTeam] {
        const Ref<VehicleObject> vehicle = parts->vehicle->Get<VehicleObject>();
        if (!vehicle) return;
        using VehicleKind = VehicleParts::VehicleType;
        vehicle->MaterialOptimize();
        if (!isMyTeam) Utility::PaintAsEnemy(parts->vehicle);
        vehicle->PlayOutgameIdle();
        if (!parts->rider) return;
        vehicle->InitSeat(parts->rider);
        const Ref<CharacterObject> rider = parts->rider->Get<CharacterObject>();
        if (!rider) return;
        const VehicleKind vehicleKind = vehicle->m_vehicleParts.VcType;
        // Bikes and dinos share the bike posture; for other kinds the rider's vehicle type is left
        // as it was.
        if (vehicleKind == VehicleKind::Bike || vehicleKind == VehicleKind::Dino)
            rider->SetVehicleType(CharacterObject::EVehicle::Bike);
        rider->SetAnimation(CharacterObject::EAnimation::Idle, AT_ONCE);
    };
    // Removes the copy from an earlier call, so a callback that runs again doesn't leave two
    // copies of a part.
    const auto replace = [](Ref<Object>& part, const Ref<Object>& replacement) {
        if (part) part->Destroy();
        part = replacement;
    };
    if (vehicleRow) {
        Show(parts->rider, false);  // hidden while this routine waits for the vehicle
        const Utility::OnAssetLoaded onLoaded(&*figure, [=](bool, Ref<Object> model, Ref<Object> parent) {
            // A null model means that loading failed, and what stands on the stage stays as it is.
            if (!model) return;
            // Moves the rider back below `parent` before the old vehicle goes, because a rider
            // seated inside the vehicle's tree would be destroyed with it.
            if (parts->rider) PlaceOnStage(parts->rider, parent);
            Show(parts->rider);
            replace(parts->vehicle, model->Copy(parent));
            PlaceOnStage(parts->vehicle, parent);
            parts->vehicle->SetActive(true);
            seatRider();
        });
        co_await Utility::CoLoadAssetIngame(vehicleRow->VehicleAssetID, figure, ASYNC, onLoaded);
        Show(parts->rider);  // the wait may time out before the vehicle is loaded
    }
    // The pointer to member lets one callback serve both helmet and weapon. The copy starts as a
    // direct child of the rider, and AttachEquipment then moves it to the named node.
    const auto attachTo = [=](Ref<Object> Parts::*part, const char* nodeName) {
        return Utility::OnAssetLoaded(&*figure, [=](bool, Ref<Object> model, Ref<Object>) {
            if (!model || !parts->rider) return;
            replace((*parts).*part, model->Copy(parts->rider));
            ((*parts).*part)->SetActive(true);
            AttachEquipment(parts->rider, nodeName, (*parts).*part);
        });
    };
    // Helmet, weapon and armour are loaded one after the other, each after the wait for the one
    // before has ended.
    if (helmetRow) {
        const Utility::OnAssetLoaded onLoaded = attachTo(&Parts::helmet, "Dummy helm");
        co_await Utility::CoLoadAssetIngame(helmetRow->HelmetAssetID, figure, ASYNC, onLoaded);
    }
    if (weaponRow) {
        const Utility::OnAssetLoaded onLoaded = attachTo(&Parts::weapon, "Dummy012");
        const std::string name = CommonDefine::ThirdPersonModel(weaponRow->WeaponAssetID);
        co_await Utility::CoLoadAssetIngame(name, figure, ASYNC, onLoaded);
    }
    if (armorRow) {
        const Utility::OnAssetLoaded onLoaded(&*figure, [=](bool, Ref<Object> model, Ref<Object>) {
            if (!model || !parts->rider) return;
            replace(parts->armor, model->Copy(parts->rider));
            // Armour isn't hung on a node: its Armor component fits it to the rider.
            if (const Ref<Armor> armor = parts->armor->Get<Armor>()) armor->Equip(parts->rider);
        });
        co_await Utility::CoLoadAssetIngame(armorRow->ArmorAssetID, figure, ASYNC, onLoaded);
    }
}
