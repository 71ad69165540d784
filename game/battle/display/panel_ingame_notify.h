// The large banners and countdowns. The battle waits for the ends of some of them, so `onDone` is called even if the
// layout has no such banner.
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
    using OnDone = std::function<void()>;
    // Each banner plays its default clip when shown, and is hidden when the clip ends.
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
    FIELDS(m_ready, m_fight, m_win, m_lose, m_finish, m_nextArena, m_thirtySecNoti, objThirtySecNoti,
           m_spriteFatalities, m_spriteNewWeapon, m_objEscape, m_objFxFire, m_suddenDeathCount, m_labelSuddenDeath,
           m_suddenDeathFinish, objCrownCount, aniCrownCount, labelCrownCount, audioCrownCount, killCamInfo)

    void StageStart(int stage, OnDone onDone);  // `onDone` is called between "ready" and "fight"
    void Finish(OnDone onDone);
    void Win(OnDone onDone) { PlayBanner(m_win, std::move(onDone)); }
    void Lose(OnDone onDone) { PlayBanner(m_lose, std::move(onDone)); }
    void NextArea(OnDone onDone) { PlayBanner(m_nextArena, std::move(onDone)); }
    void NewWeapon(OnDone onDone);
    void Fatalities();
    void EmergencyEscape();
    void EndEmergencyEscape();

    void ThirtySec(OnDone onDone);
    void ActiveThirtySec(bool on);  // false hides the notice, which makes room for a crown's countdown
    void FinalCount(int count);     // 0 hides it
    void PlayCrownCountDown(int count, bool isOfMyTeam);
    void UpdatePlayCrownCountDown(int count, bool isOfMyTeam);
    void StopCrownCountDown();
    void SuddenDeath(OnDone onBegin, OnDone onDone);  // `onBegin` is called at once

private:
    void PlayBanner(const Ref<ClipPlayer>& banner, OnDone onDone);
    bool m_wasLastHalfMinuteShown = false;
};
