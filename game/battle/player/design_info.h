// The parts that a participant is built from, and which of them are still loading.
//
//     std::shared_ptr<DesignInfo> design;
//     CreateManagerExtension::Settings(CreateManager::Design(object)->Team(team).Vehicle(id).Helmet(id), design);
#pragma once
#include <algorithm>
#include <array>
#include <cstdint>
#include <memory>

#include "game/refdata/common_enums.h"
#include "world/object.h"

struct DesignInfo : std::enable_shared_from_this<DesignInfo> {
    static constexpr size_t WEAPON_COUNT = 8;  // the first slots of CommonDefine::eCombatType; CreateManager loads four
    using WeaponIDs = std::array<int32_t, WEAPON_COUNT>;
    static constexpr WeaponIDs EMPTY_SLOTS{-1, -1, -1, -1, -1, -1, -1, -1};

    explicit DesignInfo(Ref<Object> object = {}) : gobject(std::move(object)) {}

    Ref<Object> gobject, character;  // the participant's own object; the template of its rider
    CommonDefine::Team team{};
    int32_t vehicle = -1, helmet = -1, vest = -1, consumable = -1;
    WeaponIDs weaponList = EMPTY_SLOTS;

    // true while the part is loading
    bool is_vehicle = false, is_character = false, is_helmet = false, is_vest = false, is_consumable = false;
    std::array<bool, WEAPON_COUNT> is_weaponList{};
    bool IsCompleted() const {
        return !is_vehicle && !is_character && !is_helmet && !is_vest && !is_consumable &&
               std::ranges::count(is_weaponList, true) == 0;
    }

    DesignInfo& Team(CommonDefine::Team to) { return team = to, *this; }
    DesignInfo& Vehicle(int32_t id) { return vehicle = id, *this; }
    DesignInfo& Character(Ref<Object> rider) { return character = std::move(rider), *this; }
    DesignInfo& WeaponMain(int32_t id) { return weaponList[0] = id, *this; }
    DesignInfo& WeaponSub(int32_t id) { return weaponList[1] = id, *this; }
    DesignInfo& WeaponThrow(int32_t id) { return weaponList[2] = id, *this; }
    DesignInfo& Shield(int32_t id) { return weaponList[3] = id, *this; }
    DesignInfo& WeaponList(const WeaponIDs& ids) { return weaponList = ids, *this; }
    DesignInfo& Helmet(int32_t id) { return helmet = id, *this; }
    DesignInfo& Vest(int32_t id) { return vest = id, *this; }
    DesignInfo& Consumalble(int32_t id) { return consumable = id, *this; }
};
