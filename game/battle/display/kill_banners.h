// Banners for the local player's kills and assists, and for the crown countdown.
#pragma once
#include <string>

#include "game/foundation/concern_of.h"
#include "game/refdata/common_enums.h"
#include "ui/label.h"

class ClipPlayer;
class PanelIngame;

class KillBanners : public ConcernOf<PanelIngame, KillBanners> {
public:
    struct BannerWidgets {
        Ref<ClipPlayer> m_kilLeaderMsgAnimation, m_killMsgAnimation;
        Maybe<Label> m_killMsgText;
        FIELDS(m_kilLeaderMsgAnimation, m_killMsgAnimation, m_killMsgText)
    } banners;

    void PlayKillMsg(CommonDefine::ePlayKillMsgType type);  // call it before counting the kill
    bool IsPlayKillLeader() const;
    void PlayKillLeader();
    void PlayKillLeaderKill();
    void AllowOtherBanners() { m_isCrownShown = false; }  // called when the crown countdown ends

private:
    struct Message {
        std::string clip, term;  // an empty term shows no banner
    };
    Message MessageOf(CommonDefine::ePlayKillMsgType type) const;
    void Play(const Ref<ClipPlayer>& banner, const std::string& clip, bool isCrown = false);

    bool m_isCrownShown = false;  // the crown banner is shown: kills and assists must not replace it
};
