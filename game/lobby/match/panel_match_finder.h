// The search for opponents: shows the player's card, the number of players found, a tip and a cancel button.
// MainManager opens and closes it.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "audio/audio.h"
#include "game/net/protocol/shared_records.h"
#include "game/rules/random_number.h"
#include "game/screens/follow_up.h"
#include "game/screens/ui_popup_panel.h"
#include "ui/label.h"
#include "ui/sprite.h"

class PanelMatchFinder : public UIPopupPanel {
public:
    Ref<Object> btnLeave;
    Maybe<Label> labelName, labelArenaName;
    Ref<Picture> texUserProfile, texFlag;
    Ref<ClipPlayer> animFinder;
    Maybe<Label> labelNumber, labelFinder, labelTip;
    float interval = 5;  // the tip is replaced once, this many seconds after the intro
    Ref<AudioClip> audioApper, audioNetwork, audioUser;
    std::vector<Maybe<Sprite>> BGSprite;  // the first has the arena's first colour, all others its second
    FIELDS(btnLeave, labelName, labelArenaName, texUserProfile, texFlag, animFinder, labelNumber, labelFinder, labelTip,
           interval, audioApper, audioNetwork, audioUser, BGSprite)

    std::function<void(PanelMatchFinder&)> onLeave;  // called when the player cancels the search
    void OnIn(bool isFirstCall) override;
    void OnOut() override { m_onClose(); }
    void OnBackButton() override;
    void SetPlayer(const CMatchPlayerInfo& info, const std::string& socialName);
    void SetPlayerCount(int32_t count);
    void ShowBtnLeave(bool isActive);
    void Outro(std::function<void()> onEnd);
    void RemoveAll() { StopAll(); }  // call it when the versus screen covers this one
    void PlayNetworkAudio(bool isPlay);

    // -- for searches that report each player
    void Add(const CMatchPlayerInfo& info, const std::string& socialName);
    void Remove(int64_t playerPID);
    void Retry();
    void StopFinderDot();

    // -- called by developers' scenes
    void DebugPlayAnim();
    void DebugOutro() { Outro({}); }
    OPERATIONS(DebugPlayAnim, DebugOutro)

protected:
    void OnWake() override;

private:
    void Leave();
    void OnIntroEnd();
    void SetColorArenaBG();
    void SetCounter();
    void SetGameTip();
    void PlayFinderDot(int count);
    void GetProfile(Ref<Texture> picture);
    Routine CoChangeGameTip();
    Routine CoUpdateDot();
    Routine CoLoopAudio();

    FollowUp m_onClose;
    RandomNumber m_randomNumber;  // avoids repeated tips
    int32_t m_counter = 0, maxPlayer = 0;
};
