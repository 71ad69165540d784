// The banners for what the player has achieved: kills, help with one, the crown that wins, a new leader.
#pragma once
#include <string>

#include "game/foundation/concern_of.h"
#include "game/refdata/common_enums.h"
#include "ui/label.h"

class ClipPlayer;
class PanelIngame;

class KillBanners : public ConcernOf<PanelIngame, KillBanners> {
public:
    struct Banners {
        Ref<ClipPlayer> m_kilLeaderMsgAnimation, m_killMsgAnimation;
        Maybe<Label> m_killMsgText;
        FIELDS(m_kilLeaderMsgAnimation, m_killMsgAnimation, m_killMsgText)
    } banners;

    void PlayKillMsg(CommonDefine::ePlayKillMsgType type);  // a kill: before it is counted
    bool IsPlayKillLeader() const;
    void StopKillMsg();
    void PlayKillLeader();
    void PlayKillLeaderKill();
    void EndCrownNote() { m_isCrownTold = false; }  // others may take its place

private:
    struct Message {
        std::string clip, term;  // no term: no banner
    };
    Message MessageOf(CommonDefine::ePlayKillMsgType type) const;
    void Play(const Ref<ClipPlayer>& banner, const std::string& clip, bool isCrown = false);

    bool m_isCrownTold = false;  // its banner still plays: no other one may cut it
};
