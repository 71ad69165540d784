/*
 * Shows the battle's supply boxes, their effects and the coins of wrecks. One pool of boxes,
 * copied from a template, serves every wave: NoticeSupplyBoxes lines the boxes up and frees them
 * by setting their ID to 0, PlaySupplyBox gives a free box the server's id, and hits, stops and
 * explosions then find the box by that id. InitSupplyBoxes has to fill the pool before the first
 * wave. Effect messages are for the local player alone, while super power also shows on other
 * players' characters and vehicles.
 */
#include <algorithm>

#include "game/battle/display/panel_ingame.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/supply_box.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/vehicle_coin.h"
#include "game/battle/weapons/weapon.h"
#include "game/content/asset_loading.h"
#include "game/foundation/utility_objects.h"
#include "game/managers/network/quelto_network.h"
#include "game/net/protocol/battle_messages.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "ui/texts.h"

using CommonDefine::Team;

// -- supply boxes; created once, as many as one wave needs

void BattleCrates::InitSupplyBoxes() {
    // With no boxes in the pool, as in the tutorial, the other box methods find nothing and
    // return.
    if (Me().IsTutorial || !boxesAndCoins.OriginalSupplyBox) return;
    boxesAndCoins.OriginalSupplyBox->SetActive(false);
    const int count = DataManager::GetRefCommonconfigValueToInt("SupplyBoxRegenCount");
    for (int i = 0; i < count; ++i) {
        const Ref<Object> copy = boxesAndCoins.OriginalSupplyBox->Copy(boxesAndCoins.SupplyBoxTrans);
        Utility::Reset(copy);
        // Copies without a SupplyBox are left out, so the pool holds no empty references and the
        // loops below needn't check for them.
        if (const Ref<SupplyBox> box = copy->Get<SupplyBox>()) m_supplyBoxes.push_back(box);
    }
}

Ref<SupplyBox> BattleCrates::FindBox(int32_t id) const {
    const auto found = std::ranges::find_if(m_supplyBoxes, [=](const Ref<SupplyBox>& box) { return box->ID == id; });
    return found == m_supplyBoxes.end() ? Ref<SupplyBox>() : *found;
}

void BattleCrates::NoticeSupplyBoxes(float seconds) {
    // Also keeps size() - 1 below from wrapping around to a huge unsigned number.
    if (m_supplyBoxes.empty()) return;
    const auto boxSpacing = float(DataManager::GetRefCommonconfigValueToInt("SupplyBoxRegenDistance"));
    // Centres the row on x = 0: 3 boxes at a spacing of 10 stand at -10, 0 and 10, and 4 boxes at
    // -15, -5, 5 and 15.
    const float middleIndex = float(m_supplyBoxes.size() - 1) * 0.5f;
    std::vector<Ref<Object>> boxObjects;
    for (size_t i = 0; i < m_supplyBoxes.size(); ++i) {
        SupplyBox& box = *m_supplyBoxes[i];
        box.finishPosition.x = boxSpacing * (float(i) - middleIndex);
        Utility::RemoveProjectiles(box.Host());  // from the previous wave
        box.Play(boxesAndCoins.SupplyBoxTrans->Position());
        box.ID = 0;
        boxObjects.push_back(box.Host());
    }
    Me().PanelIngameUI()->PlaySupplyBox(seconds, boxObjects);
}

void BattleCrates::PlaySupplyBox(int32_t id) {
    // When no box is free, the id is dropped, and later calls with it have no effect.
    if (const Ref<SupplyBox> freeBox = FindBox(0)) freeBox->ID = id;
}
void BattleCrates::HitSupplyBox(int32_t id) {
    if (const Ref<SupplyBox> box = FindBox(id)) box->Hit_Net();
}
void BattleCrates::StopSupplyBox(int32_t id) {
    if (const Ref<SupplyBox> box = FindBox(id)) box->Stop();
}
void BattleCrates::ExplosionSupplyBox(int32_t id, Team breakerTeam) {
    const Ref<SupplyBox> box = FindBox(id);
    if (!box) return;
    Utility::RemoveProjectiles(box->Host());
    box->Explosion(breakerTeam);
}

// -- rewards

void BattleCrates::UiEffect_SupplyBox_Add(const CPData_NotifySupplyBoxEffectInfo& data, const NetworkPlayer& player) {
    if (player.IsMy()) Me().PanelIngameUI()->AddSupplyBoxEffect(data.ID, QueltoNetwork::GetSeconds(data.ExpireTime));
}

void BattleCrates::UiEffect_SupplyBox_Notice(const CPData_NotifySupplyBoxEffectInfo& data,
                                             const NetworkPlayer& player) {
    const CRefSupplyBoxEffect* row = DataManager::GetRefSupplyBoxEffect(data.ID);
    if (!player.IsMy() || !row) return;
    std::string text = Texts::Translate(row->DescriptionKey);
    if (text.find("{0}") != text.npos) text = Format(text, row->EffectDuration / 1000);
    Me().PanelIngameUI()->PlayBuffMessage(data.ID, text, QueltoNetwork::GetSeconds(data.ExpireTime));
}

// The data must stay unused, because EndSuperPower passes an empty record.
void BattleCrates::SuperPower_SupplyBox(const CPData_NotifySupplyBoxEffectInfo&, NetworkPlayer& player, bool on) {
    const bool isLocalPlayer = player.IsMy();
    const Ref<Weapon> weapon = isLocalPlayer ? Me().m_weapon : player.CurrWeapon();  // may be the raised shield
    if (weapon && on) {
        weapon->SetShaderControl();
        weapon->PlaySuperPower();
    } else if (weapon) {
        weapon->StopSuperPower();
    }
    // The local player gets the screen effect in place of the effects on character and vehicle
    // below.
    if (isLocalPlayer) {
        IsSuperPower = on;
        return Me().PanelIngameUI()->ShowSuperPowerEffect(on);
    }
    if (!player.Character || !player.Vehicle) return;
    if (on) {
        player.Character->SetShaderControl();
        player.Character->PlaySuperPower();
        player.Vehicle->PlaySuperPower();
    } else {
        player.Character->StopSuperPower();
        player.Vehicle->StopSuperPower();
    }
}

// -- coins

void BattleCrates::SetActiveVehicleCoin(bool on, Ref<Object> source, int64_t receiverPID) {
    if (!on) return Utility::SetActive(boxesAndCoins.m_listVehicleCoin, false);
    int launchedCount = 0;
    for (const Ref<VehicleCoin>& coin : boxesAndCoins.m_listVehicleCoin) {
        // Coins still active from an earlier launch are passed over, so fewer than
        // VEHICLE_COIN_COUNT may start.
        if (!coin || coin->_activeSelf()) continue;
        coin->Play(source, receiverPID);
        if (++launchedCount == CommonDefine::VEHICLE_COIN_COUNT) break;
    }
    Me().PlayEffectCoin_1st(true);
}

void BattleCrates::GetVehicleCoins() {
    if (boxesAndCoins.VehicleCoinRoot)
        boxesAndCoins.m_listVehicleCoin = boxesAndCoins.VehicleCoinRoot->AllBelow<VehicleCoin>();
}

void BattleCrates::GetCoins() {
    COIN += 100;
    Me().PanelIngameUI()->SetCoin(COIN);
}
