/*
 * The lesson runs as a chain from a callback to a routine. OnEnable hooks the player's damage
 * callback, the first hit unhooks it and puts a highlight on the button, and the routine then
 * waits until the battle's current weapon is of the shield type. Only at that point is the lesson
 * recorded as done, so one that was cut short begins again at the next OnEnable.
 */
#include "game/battle/tutorial/tutorial_shield.h"

#include "game/battle/display/panel_ingame.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/weapons/weapon.h"
#include "game/foundation/for_a_while.h"
#include "game/kit/highlight.h"
#include "ui/widget.h"

COMPONENT(TutorialShield, MonoBehaviourObject)

static constexpr std::string_view LESSON_KEY = "TUTO_SHIELD";

bool TutorialShield::IsCompleteTutorialShield() { return Highlight::IsDone(LESSON_KEY); }

void TutorialShield::OnStart() {
    if (IsCompleteTutorialShield()) Destroy();
}

// Also called after the player's rebirth, so that the next hit shows the highlight again.
void TutorialShield::OnEnable() {
    m_player = Host()->Get<NetworkPlayer>();
    if (m_player && !IsCompleteTutorialShield())
        m_player->actionHitDamageForTutorial = {this, [this](int64_t) { MakeHighlight(); }};
}

void TutorialShield::MakeHighlight() {
    if (m_player) m_player->actionHitDamageForTutorial = {};
    const Ref<PanelIngame> display = GameManager::Instance().PanelIngameUI();
    if (display) m_goHighlight = Highlight::Add("UI/TutorialBox", display->Host());
    // Without the panel or the box nothing is recorded as done, so a later OnEnable can try again.
    if (!m_goHighlight) return;
    Show(m_goHighlight->Find("hold"));
    display->SetWeaponBtnAddChild(int(EEquipSlot::Shield), m_goHighlight);
    Start(CoAwaitShield());
}

Routine TutorialShield::CoAwaitShield() {
    // The guard runs when the routine's frame goes away, so the highlight is also removed if the
    // routine is destroyed while it still waits.
    const ScopeExit removeHighlight([this] { Highlight::Remove(m_goHighlight); });
    co_await Until([] {
        const Ref<Weapon> weapon = GameManager::Instance().m_weapon;
        return weapon && weapon->CombatType() == CommonDefine::eCombatType::SHIELD;
    });
    Highlight::SetDone(LESSON_KEY);
}
