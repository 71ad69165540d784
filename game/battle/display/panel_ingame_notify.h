// The large banners and countdowns. The battle waits for the ends of "ready" and "finish", so `done` is called even if
// the layout has no such banner.
#pragma once
#include <functional>

#include "audio/audio.h"
#include "game/foundation/mono_singleton.h"
#include "ui/label.h"
#include "ui/sprite.h"
#include "world/clip.h"

class UIKillCamInfo;

class PanelIngameNotify : public MonoSingleton<PanelIngameNotify> {
public:
    using Done = std::function<void()>;
    // Each one plays its default clip when shown, and is hidden at its end.
    Ref<ClipPlayer> m_ready, m_fight, m_win, m_lose, m_finish, m_nextArena, m_thirtySecNoti;
    Ref<Object> objThirtySecNoti;
    Ref<Sprite> m_spriteFatalities, m_spriteNewWeapon;
    Ref<Object> m_objEscape, m_objFxFire;
    Ref<ClipPlayer> m_suddenDeathCount;  // counts the last seconds
    Maybe<Label> m_labelSuddenDeath;
    Ref<ClipPlayer> m_suddenDeathFinish;
    Ref<Object> objCrownCount;
    Ref<ClipPlayer> aniCrownCount;
    Maybe<Label> labelCrownCount;
    Ref<AudioClip> audioCrownCount;
    Ref<UIKillCamInfo> killCamInfo;
    Ref<Object> objDraw;  // explains who wins if the scores are equal
    FIELDS(m_ready, m_fight, m_win, m_lose, m_finish, m_nextArena, m_thirtySecNoti, objThirtySecNoti,
           m_spriteFatalities, m_spriteNewWeapon, m_objEscape, m_objFxFire, m_suddenDeathCount, m_labelSuddenDeath,
           m_suddenDeathFinish, objCrownCount, aniCrownCount, labelCrownCount, audioCrownCount, killCamInfo, objDraw)

    void StageStart(int stage, Done done);  // `done` is called between "ready" and "fight"
    void Finish(Done done);
    void Win(Done done) { PlayBanner(m_win, std::move(done)); }
    void Lose(Done done) { PlayBanner(m_lose, std::move(done)); }
    void ExplainDraw();  // shown below the win or lose banner
    void NextArea(Done done) { PlayBanner(m_nextArena, std::move(done)); }
    void NewWeapon(Done done);
    void Fatalities();
    void EmergencyEscape();
    void StopEscape() { Stop("escape"); }

    void ThirtySec(Done done);
    void ActiveThirtySec(bool on);  // false hides the notice, which makes room for a crown's countdown
    void FinalCount(int count);     // 0 hides it
    void PlayCrownCountDown(int count, bool isMyTeam);
    void UpdatePlayCrownCountDown(int count, bool isMyTeam);
    void StopCrownCountDown();
    void SuddenDeath(Done begin, Done done);  // `begin` is called at once

private:
    void PlayBanner(const Ref<ClipPlayer>& banner, Done done);
    bool m_wasThirtyShown = false;
};
