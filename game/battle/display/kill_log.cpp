/*
 * Keeps a short list of rows that slide in from the left and move down when newer ones arrive.
 * UIKillLog::Add creates a row, fills it with UIKillLogItem::Play, trims the list and tells the
 * older rows where to slide. A row animates itself in OnFrame from m_state and m_effectTime and is
 * destroyed by its own timer, so the list must cope with rows that vanish. IsReturnCheck filters
 * deaths separately, with its own record of victims.
 */
#include "game/battle/display/kill_log.h"

#include <algorithm>

#include "game/battle/display/battle_view.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/kit/names.h"
#include "game/kit/rows.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "world/world.h"

COMPONENT(UIKillLog, MonoBehaviourObject)
COMPONENT(UIKillLogItem, MonoBehaviourObject)

static constexpr float SHOWN_SECONDS = 10, DOWN_MOVE = 35, START_MOVE = 150, SLIDE_SPEED = 5;
static constexpr size_t MAX_ROWS = 2;
static constexpr Color ENEMY_COLOR{0xED / 255.f, 0x15 / 255.f, 0x15 / 255.f, 0.6f},
    MY_TEAM_COLOR{0, 0x6A / 255.f, 1, 0.6f};

// -- list of kills

void UIKillLog::OnWake() { Show(originalObject, false); }

std::string UIKillLog::GetName(int64_t pid) const {
    const std::string name = BattleView::NameOf(pid);
    const Ref<GameManager> battle = BattleView::Battle();
    if (!name.empty() || !battle) return name;
    // A player whom BattleView can't name may still be found as the driver of an enemy vehicle. If
    // that fails too, the name is empty, which IsReturnCheck takes as an unknown player.
    for (const Ref<VehicleObject>& vehicle : battle->GetEnemyVehicleList())
        if (vehicle && vehicle->ID == pid && vehicle->Player) return vehicle->Player->Name;
    return "";
}

void UIKillLog::Add(int64_t victimID, int64_t killerID, int32_t weapon, const UIKillLogItem::KillKind& kind) {
    const Ref<UIKillLogItem> row = AddRow<UIKillLogItem>(originalObject, Host());
    if (!row) return;
    row->Play(GetName(victimID), GetName(killerID), weapon, kind);
    // Rows whose time ran out are null here. They must go before the rows are counted, or they
    // would use up places, and the trimming below would dereference a null front row.
    std::erase_if(m_itemList, [](const Ref<UIKillLogItem>& item) { return !item; });
    m_itemList.push_back(row);
    while (m_itemList.size() > MAX_ROWS) RemoveItem(*m_itemList.front());
    // The newest row is left out because it is still sliding in at the top. With 2 rows, the older
    // one gets index 0 and slides from the top place to the one below.
    for (size_t i = 0; i + 1 < m_itemList.size(); ++i) m_itemList[i]->Add(int(m_itemList.size() - 2 - i));
}

void UIKillLog::RemoveItem(UIKillLogItem& row) {
    // A row that is not in the list is not destroyed.
    if (std::erase(m_itemList, Ref<UIKillLogItem>(&row)) > 0) row.Host()->Destroy();
}

bool UIKillLog::IsReturnCheck(int32_t victimID, int32_t killerID) {
    if (std::ranges::count(m_deathList, victimID) > 0 || victimID == killerID || GetName(victimID).empty() ||
        GetName(killerID).empty())
        return true;
    // A false answer also records the victim, so asking again about the same victim returns true.
    // Call it once per death.
    m_deathList.push_back(victimID);
    return false;
}

// -- a row of the list

std::string UIKillLogItem::GetWeaponName(int32_t weapon) {
    const CRefWeapon* row = DataManager::GetRefWeapon(weapon);
    switch (row ? EWeaponType(row->WeaponType) : EWeaponType{}) {
        case EWeaponType::Melee: return "IconKillAxe";
        case EWeaponType::Throw: return "IconKillGrenade";
        default: return "IconKillBullet";
    }
}

std::string UIKillLogItem::GetReason(int32_t damageParts) {
    return damageParts == int32_t(CommonDefine::eDamageParts::CHAR_HEAD) ? "IconKilledHeadshot" : "IconKilled";
}

void UIKillLogItem::Play(const std::string& victimName, const std::string& killerName, int32_t weapon,
                         const KillKind& kind) {
    ShowShortenedName(labelVictim, victimName);
    ShowShortenedName(labelKiller, killerName);
    spriteWeapon->SetSprite(GetWeaponName(weapon));
    spriteWeapon->TakeNativeSize();
    Show(objKilled, !kind.isSupplyBox);
    Show(objSupplyBox, kind.isSupplyBox);
    sprKillerColor->SetTint(kind.isByEnemy ? ENEMY_COLOR : MY_TEAM_COLOR);
    // The victim's side always gets the colour opposite to the killer's.
    sprKilledColor->SetTint(kind.isByEnemy ? MY_TEAM_COLOR : ENEMY_COLOR);
    m_effectTime = 0;
    m_state = State::Play;
    _localPosition({-START_MOVE, 0, 0});
    Host()->DestroyAfter(SHOWN_SECONDS);  // also while the list is hidden, because the player is dead
}

void UIKillLogItem::Add(int index) {
    m_effectTime = 0;
    m_index = index;
    // This cuts short a slide-in that is still running: the next frame puts x at 0 and moves only
    // y.
    m_state = State::Add;
}

void UIKillLogItem::OnFrame() {
    if (m_state == State::None) return;
    m_effectTime += SLIDE_SPEED * WorldClock().delta;
    // The time is scaled so that 1 is a whole slide: at SLIDE_SPEED 5 it takes 0.2 seconds. At 0.5
    // a new row is at x -75, and a row with index 0 is at y -17.5. The limit of 1 makes the last
    // step land exactly on the target.
    const float progress = std::min(m_effectTime, 1.f);
    if (m_state == State::Play)
        _localPosition({-START_MOVE * (1 - progress), 0, 0});
    else
        _localPosition({0, -DOWN_MOVE * (float(m_index) + progress), 0});
    if (progress >= 1) m_state = State::None;
}
