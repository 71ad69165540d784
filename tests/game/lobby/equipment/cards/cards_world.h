// A player in the lobby who owns some items. The test sends the server's messages.
#pragma once
#include "game/managers/state/equipment_manager.h"
#include "game/net/protocol/lobby_messages.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/common_define.h"
#include "game/screens/open_popup.h"
#include "tests/game/items.h"
#include "tests/game/lobby/home/home_world.h"
#include "tests/game/look.h"

// Logs a player in with fixed money and items and opens the home screen, so a derived test can
// show its popup at once. The player's items arrive through home.Deliver as server messages, and
// DeliverItem adds or changes one item later in the same way. Tests call Open with the arguments
// of the panel's Init, then read the labels of the panel that it returns.
struct CardsWorld : testing::Test {
    HomeWorld home;
    CardsWorld() {
        home.AddInstalledBundles();
        home.LogIn();
        home.Deliver(CPData_NotifyMoneyInfo{.Gold = 12450, .Cash = 380});
        home.Deliver(CPData_NotifyEquipInfo{
            .Equips = {
                Weapon(CROSSBOW, EEquipSlot::Weapon1, 5, 3),
                Weapon(SHOTGUN, EEquipSlot::None, 3, 400),
                Weapon(AXE, EEquipSlot::Weapon2, 10, 7),
                Weapon(GRENADE, EEquipSlot::ThrowWeapon, 1, 20),
                {.ID = BUGGY, .Type = EEquipType::Vehicle, .Slot = EEquipSlot::Vehicle, .Level = 1, .Count = 0}}});
        home.Open();
    }
    static CEquipInfo Weapon(int32_t id, EEquipSlot slot, int32_t level, int64_t count) {
        return {.ID = id, .Type = EEquipType::Weapon, .Slot = slot, .Level = level, .Count = count};
    }
    // Multiplies the table's attack of one hit and adds thousands separators, so 7 hits of 200
    // give "1,400".
    static std::string Attack(int32_t id, int32_t level, int32_t hits = 1) {
        return Format("{0:n0}", hits * DataManager::GetRefWeaponLVup(id, level)->Attack);
    }
    void DeliverItem(const CEquipInfo& item) { home.Deliver(CPData_NotifyEquipInfo{.Equips = {item}}); }

    template <class Panel, class... Args>
    Ref<Panel> Open(Args... args) {
        // Init runs inside the callback. The half second afterwards lets the popup settle before
        // the test touches it.
        OpenPopup<Panel>([&](Panel& popup) { popup.Init(args...); });
        home.Run(0.5f);
        return PrefabManager::Shown<Panel>();
    }
    void TakePicture(const std::string& name) {
        // Only runs with LOOK set wait for the models.
        if (std::getenv("LOOK")) WaitForModels(*home.world);
        Look(*home.world, name);
    }
    bool AreTouchesAccepted() { return !UIPopupPanelManager::IsActiveInputDefence(); }
    template <class Panel>
    static bool IsShown() {
        return bool(PrefabManager::Shown<Panel>());
    }
};
