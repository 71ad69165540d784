// Creates the players' badges and shows or hides them in the phases of a battle.
#include "game/battle/display/panel_ingame_profile.h"

#include "core/flag.h"
#include "game/battle/display/battle_view.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/character_object.h"
#include "game/foundation/utility_objects.h"
#include "game/managers/services/facebook_manager.h"
#include "game/managers/state/account_manager.h"
#include "ui/touch_area.h"

COMPONENT(PanelIngameProfile, Component)

using CommonDefine::Team;

void PanelIngameProfile::OnAwake() {
    Show(originalObject, false);
    // The layout decides how many buttons exist, while the help slots are fixed at two, so the
    // loop respects both limits. Each handler keeps its own copy of the slot index.
    for (size_t i = 0; i < btnHelps.size() && i < m_helpers.size(); ++i) {
        Pressed(btnHelps[i].button).Set(this, [=, this](Ref<Object>, bool isDown) { PressHelp(i, isDown); });
        ClearHelper(i);
    }
    CommonDefine::SetFacebookNameORPID(labelPID, FacebookManager::Instance().FacebookID(),
                                       AccountManager::Instance().PID());
}

void PanelIngameProfile::ShowPID(bool on) { Show(labelPID, on); }

// Offers that no longer apply are withdrawn first, then the badges follow the heads for this
// frame.
void PanelIngameProfile::OnFrame() {
    for (size_t i = 0; i < m_helpers.size(); ++i) StepHelp(i);
    PlaceBadges();
}

// -- creating badges, start and end of the battle

Ref<UIIngameProfile> PanelIngameProfile::CreateProfile(const Ref<NetworkPlayer>& player) {
    if (!originalObject || !player) return {};
    const Ref<Object> copy = originalObject->Copy(Host());
    Utility::Reset(copy);
    Show(copy);  // runs OnAwake, which initialises it
    const Ref<UIIngameProfile> badge = copy->Get<UIIngameProfile>();
    if (!badge) return {};
    badge->Init(player, FIRST);
    // A player without a character gets a null target. SetTargetPosition then returns early, and
    // the badge stays where it is.
    badge->SetTarget(player->Character ? player->Character->HeadObject : Ref<Object>());
    SetTargetPosition(*badge, player->IsEnemy());  // PlaceBadges would only do this in the next frame
    // The badge is handed over hidden, and the caller decides when it appears: AddBadge shows it
    // at once, while whole teams wait for calls such as ActiveTeam, EndIntro or Fight.
    Show(copy, false);
    return badge;
}

void PanelIngameProfile::CreateTeam() {
    const Ref<GameManager> battle = BattleView::Battle();
    if (!battle || battle->TeamList.empty()) return;
    // The first entry of TeamList is the local player, who gets the fixed badge here and also a
    // floating one in slot 0 below.
    if (userProfile) {
        userProfile->Init(battle->TeamList.front(), FIRST);
        userProfile->ShowHPBar(true);
        Show(userProfile, false);
    }
    for (const Ref<NetworkPlayer>& player : battle->TeamList) {
        // A null badge is stored as well, so that index i means the same player in TeamList,
        // m_teamProfileList and m_teamTarget. Skipping it would give later teammates the wrong
        // head after a respawn.
        m_teamProfileList.push_back(CreateProfile(player));
        m_teamTarget.push_back(m_teamProfileList.back() ? m_teamProfileList.back()->Target() : Ref<Object>());
    }
}

void PanelIngameProfile::CreateEnemy() {
    if (const Ref<GameManager> battle = BattleView::Battle())
        for (const Ref<NetworkPlayer>& player : battle->EnemyList) m_enemyProfileList.push_back(CreateProfile(player));
}

void PanelIngameProfile::AddBadge(const Ref<NetworkPlayer>& player) {
    const Ref<UIIngameProfile> badge = CreateProfile(player);
    if (!badge) return;
    Show(badge);
    if (player->IsEnemy()) {
        m_enemyProfileList.push_back(badge);
        return badge->ShowAllBar(false);
    }
    m_teamProfileList.push_back(badge);
    // Must be pushed together with the badge, because TeamRegen and StartOutro look up the head by
    // the badge's index.
    m_teamTarget.push_back(badge->Target());
    badge->ShowHPBar(true);
    badge->ShowShieldBar(false);
}

void PanelIngameProfile::ActiveTeam(bool on) {
    for (const Ref<UIIngameProfile>& badge : m_teamProfileList) Show(badge, on);
}
void PanelIngameProfile::ActiveEnemy(bool on) {
    for (const Ref<UIIngameProfile>& badge : m_enemyProfileList) Show(badge, on);
}

void PanelIngameProfile::EndIntro() {
    for (const Ref<UIIngameProfile>& badge : m_teamProfileList) {
        if (!badge) continue;
        // Hides the floating badge of the local player, who is represented by the fixed badge from
        // Fight onwards.
        Show(badge, badge != m_teamProfileList.front());
        if (badge->Team() != Team::TEAM) continue;
        badge->ShowHPBar(true);
        badge->ShowShieldBar(false);
    }
}

void PanelIngameProfile::Fight() {
    Show(userProfile);
    for (const Ref<UIIngameProfile>& badge : m_enemyProfileList) {
        if (!badge) continue;
        Show(badge);
        badge->ShowAllBar(false);
    }
}

void PanelIngameProfile::StartOutro() {
    for (size_t slot = 0; slot < m_helpers.size(); ++slot)
        if (m_helpers[slot].isPressed) EndHelp(slot);  // the player may hold the button until the result
    for (size_t i = 0; i < m_teamProfileList.size(); ++i) {
        const Ref<UIIngameProfile>& badge = m_teamProfileList[i];
        if (!badge) continue;
        // Badges of dead teammates disappear for the outro. The living ones lose their bars and
        // get their heads back as targets.
        Show(badge, !badge->IsDeath());
        if (badge->IsDeath() || badge->Team() != Team::TEAM) continue;
        badge->ShowAllBar(false);
        badge->EndIntro();
        badge->SetTarget(m_teamTarget[i]);
    }
    Show(userProfile, false);
}

void PanelIngameProfile::StartResult() {
    ActiveTeam(false);
    Show(userProfile, false);
}

// -- deaths and respawns

Ref<UIIngameProfile> PanelIngameProfile::Get(int64_t pid) const {
    // The local player's floating badge in slot 0 has the same ID, so the fixed badge has to be
    // checked first.
    if (userProfile && userProfile->ID == pid) return userProfile;
    for (const Profiles* profiles : {&m_teamProfileList, &m_enemyProfileList})
        for (const Ref<UIIngameProfile>& badge : *profiles)
            if (badge && badge->ID == pid) return badge;
    return {};
}

Vector3 PanelIngameProfile::DeadBadgePos(size_t slot) { return {slot == 1 ? -422.f : 422.f, -213, 0}; }

void PanelIngameProfile::TeamDeath(int64_t pid) {
    // Slot 0 is skipped because it belongs to the local player, so the teammates start at 1. Slot
    // 1 is parked at x = -422, and any later slot at x = 422.
    for (size_t i = 1; i < m_teamProfileList.size(); ++i) {
        const Ref<UIIngameProfile>& badge = m_teamProfileList[i];
        if (!badge || badge->ID != pid) continue;
        // Without a target, SetTargetPosition leaves the badge alone. Otherwise PlaceBadges would
        // move it back over the head in the next frame.
        badge->SetTarget({});
        badge->_localPosition(DeadBadgePos(i));
        badge->Recede(1);
    }
}

void PanelIngameProfile::TeamRegen(int64_t pid) {
    // After an outage, a death and the rebirth may arrive in the same frame, so that StepHelp misses the death.
    for (size_t slot = 0; slot < m_helpers.size(); ++slot)
        if (m_helpers[slot].mate && m_helpers[slot].mate->ID == pid) EndHelp(slot);
    Ref<UIIngameProfile> badge;
    if (userProfile && userProfile->ID == pid) {
        badge = userProfile;
    } else {
        // The search ends at the first match. The badge gets back the head that TeamDeath took
        // away, so it follows the player again.
        for (size_t i = 1; i < m_teamProfileList.size() && !badge; ++i)
            if (m_teamProfileList[i] && m_teamProfileList[i]->ID == pid) {
                badge = m_teamProfileList[i];
                badge->SetTarget(m_teamTarget[i]);
                badge->Refresh();
            }
    }
    // An unknown ID changes no badge.
    if (!badge) return;
    badge->ShowHPBar(true);
    badge->ShowShieldBar(false);
}

// Unlike teammates, enemies keep their target when they die, so a refresh is enough here and no
// head has to be restored. Their bars start hidden.
void PanelIngameProfile::EnemyRegen(int64_t pid) {
    for (const Ref<UIIngameProfile>& badge : m_enemyProfileList) {
        if (!badge || badge->ID != pid) continue;
        badge->Refresh();
        badge->ShowAllBar(false);
    }
}

void PanelIngameProfile::ClearKiller() {
    for (const Ref<UIIngameProfile>& badge : m_enemyProfileList)
        if (badge) badge->SetKiller(false);
}
