/*
 * Turns a kill event into a clip and a translated text and plays them on a banner. PlayKillMsg
 * gets the pair from MessageOf, and Play runs the clip in a routine slot named after the banner's
 * object. Kill messages and the message for a killed leader share one banner and one label, so the
 * newer one takes over. m_isCrownShown makes PlayKillMsg drop kills and assists while the crown
 * message is up.
 */
#include "game/battle/display/kill_banners.h"

#include "game/battle/display/battle_view.h"
#include "game/battle/display/panel_ingame.h"
#include "game/battle/game_manager.h"
#include "game/foundation/for_a_while.h"
#include "ui/texts.h"
#include "world/clip.h"

using CommonDefine::ePlayKillMsgType;

static constexpr const char* GAME_KILL_MSG[] = {"IngameKillCount1", "IngameKillCount2", "IngameKillCount3",
                                                "IngameKillCount4"};
// The combo count is the index. The empty entry at 0 means no combo, so MessageOf takes the kill
// count's term instead.
static constexpr const char* COMBO_KILL_MSG[] = {"", "IngameKillCombo1", "IngameKillCombo2"};

KillBanners::Message KillBanners::MessageOf(ePlayKillMsgType type) const {
    if (type == ePlayKillMsgType::Assist) return {"IngameKillCountMsgAssist", "IngameKillAssist"};
    if (type == ePlayKillMsgType::Crown)
        return Me().IsMyTeamsCrown() ? Message{"IngameKillCountMsgCrown", "IngameNotiCrownDefense"}
                                     : Message{"IngameKillCountMsg", "IngameNotiCrownAttack"};
    const Ref<GameManager> battle = BattleView::Battle();
    if (!battle) return {};
    const auto termOf = [](const auto& terms, int count) {
        return count >= 0 && size_t(count) < std::size(terms) ? terms[count] : "";
    };
    const std::string comboTerm = termOf(COMBO_KILL_MSG, battle->ComboKillCount);
    // A count outside its table gives an empty term. With a combo of 5 and 2 kills so far, the
    // combo term is empty and the text is "IngameKillCount3", as index 0 stands for the first
    // kill. With 4 kills so far and no combo, both terms are empty and no banner appears.
    return {"IngameKillCountMsg", comboTerm.empty() ? termOf(GAME_KILL_MSG, battle->GameKillCount) : comboTerm};
}

void KillBanners::PlayKillMsg(ePlayKillMsgType type) {
    if (type != ePlayKillMsgType::Crown && m_isCrownShown) return;
    const Message message = MessageOf(type);
    const std::string text = message.term.empty() ? "" : Texts::Translate(message.term);
    if (text.empty() || !banners.m_killMsgAnimation) return;
    banners.m_killMsgText->SetText(text);
    Play(banners.m_killMsgAnimation, message.clip, type == ePlayKillMsgType::Crown);
}

// Restarts the banner if it is still showing an older message.
void KillBanners::Play(const Ref<ClipPlayer>& banner, const std::string& clip, bool isCrown) {
    Me().Restart(banner->Host()->name, ForAWhile(banner, clip, [=, this](bool on) {
                     Show(banner, on);
                     // Other messages leave the flag alone, so only a crown message sets it when
                     // shown and clears it when hidden.
                     if (isCrown) m_isCrownShown = on;
                 }));
}

bool KillBanners::IsPlayKillLeader() const {
    return banners.m_kilLeaderMsgAnimation && banners.m_kilLeaderMsgAnimation->IsPlaying();
}

void KillBanners::PlayKillLeader() {
    if (banners.m_kilLeaderMsgAnimation) Play(banners.m_kilLeaderMsgAnimation, "IngameKillCountMsgNewLeader");
}

void KillBanners::PlayKillLeaderKill() {
    banners.m_killMsgText->SetTerm("KillLeaderKill");
    if (banners.m_killMsgAnimation) Play(banners.m_killMsgAnimation, "IngameKillCountMsg");
}
