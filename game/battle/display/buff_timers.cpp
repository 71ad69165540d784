/*
 * Timers use a fixed pool of widgets: StartTimer moves an index from m_freeTimers to
 * m_runningTimers, and StepBuffs moves it back once the end time has passed. Removing or clearing
 * effects only sets the end time to now, which leaves the cleanup to the next StepBuffs. The
 * supply box notice and the messages run beside this as routines of the panel, stopped or
 * restarted through a handle or a name.
 */
#include "game/battle/display/buff_timers.h"

#include <algorithm>

#include "core/text.h"
#include "game/battle/back_ground_manager.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/panel_ingame.h"
#include "game/foundation/for_a_while.h"
#include "game/foundation/frame_routines.h"
#include "game/foundation/utility_objects.h"
#include "game/presentation/audio_manager.h"
#include "game/presentation/sound/audio_clip_manager.h"
#include "game/presentation/sound/audio_mixer_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/geometry.h"
#include "io/preferences.h"
#include "ui/tween.h"

static constexpr float ICON_SIZE = 64, SLIDE_SECONDS = 0.25f, SCREEN_EDGE = 0.95f, MESSAGE_SECONDS = 1.25f;
static constexpr int32_t SUPER_POWER_EFFECT = 5;  // EffectID of super power

void BuffTimers::InitBuffs() {
    // A second call would list each index twice, and two effects could then share one widget.
    for (size_t i = 0; i < buffs.m_itemTimers.size(); ++i) m_freeTimers.push_back(i);
}

// -- notice of approaching supply boxes

void BuffTimers::PlaySupplyBox(float seconds, const std::vector<Ref<Object>>& boxes) {
    if (!m_boxNoticeRoutine.IsRunning()) m_boxNoticeRoutine = Me().Start(CoShowBoxNotice(seconds, boxes));
}
void BuffTimers::StopSupplyBox() { m_boxNoticeRoutine.Stop(); }

// Possible during the notice if all messages about a wave of boxes arrive together, after an interruption.
static bool AreAllBroken(const std::vector<Ref<Object>>& boxes) {
    // The check for an empty list matters: none_of is true for it, which would end the notice at
    // once. Null boxes count as broken.
    return !boxes.empty() && std::ranges::none_of(boxes, [](const Ref<Object>& box) { return box && box->IsActive(); });
}

// `boxes` is taken by value because the routine continues over many frames, after the caller's
// list may be gone.
Routine BuffTimers::CoShowBoxNotice(float seconds, std::vector<Ref<Object>> boxes) {
    // Bound to the routine's scope, like the sound below, since StopSupplyBox does no hiding of
    // its own.
    const ScopeExit hideNotice([this] { Show(buffs.m_objNotiSupplyBox, false); });
    const SoundLoop signalSound = AudioMixerManager::Instance().PlayLoop(
        AudioClipManager::Get("SUPPLYBOX", "SE_SUPPLIES_SIGNAL"), AudioMixerType::Background);
    Show(buffs.m_objNotiSupplyBox);
    for (float secondsLeft = seconds; secondsLeft > 0 && !AreAllBroken(boxes); secondsLeft -= WorldClock().delta) {
        buffs.m_labelNotiSupplyBox->SetText(Format("{0:#,0.0}s", secondsLeft));
        PointAtBoxes(boxes);
        co_await NextFrame();
    }
}

void BuffTimers::PointAtBoxes(const std::vector<Ref<Object>>& boxes) const {
    std::vector<Vector3> positions;
    for (const Ref<Object>& box : boxes)
        if (box) positions.push_back(box->Position());
    const Ref<Object>& marker = buffs.m_objNotiSupplyBox;
    // With no box left to point at, the marker stays where it was.
    if (!marker || positions.empty()) return;
    const CameraManager& camera = CameraManager::Instance();
    const Vector3 at =
        camera.LockInScreen(camera.WorldToScreenPos(Utility::CalcCenter(positions)), SCREEN_EDGE, SCREEN_EDGE);
    // Only x follows the centre of the boxes; the marker keeps its own height and depth.
    marker->SetPosition({at.x, marker->Position().y, marker->Position().z});
}

// -- timers of running effects

ItemTimer* BuffTimers::FindTimer(int32_t id) {
    // Searches running timers only, because a freed widget keeps its old effectId and would still
    // match.
    for (const size_t index : m_runningTimers)
        if (buffs.m_itemTimers[index].effectId == id) return &buffs.m_itemTimers[index];
    return nullptr;
}

int BuffTimers::ItemEffectIndex(int32_t weaponID) const {
    const auto found = std::ranges::find(buffs.m_itemEffects, weaponID, &ItemEffect::weaponId);
    return found == buffs.m_itemEffects.end() ? -1 : int(found - buffs.m_itemEffects.begin());
}

// Starts the timer of an effect, or restarts it if it is running.
void BuffTimers::StartTimer(int32_t id, float seconds, const std::string& icon, int effect) {
    // A restart reuses the duration stored at the first start; `seconds`, `icon` and `effect` are
    // not read in that case.
    if (ItemTimer* activeTimer = FindTimer(id)) {
        activeTimer->end = WorldClock().now + activeTimer->duration;
        return;
    }
    // Rejecting zero here also protects StepBuffs, which divides by the duration. If all widgets
    // are in use, the effect gets no timer.
    if (seconds <= 0 || m_freeTimers.empty()) return;
    const size_t index = m_freeTimers.front(), count = m_runningTimers.size();
    m_freeTimers.pop_front();
    ItemTimer& timer = buffs.m_itemTimers[index];
    timer.effectId = id;
    timer.effect = effect;
    timer.duration = seconds;
    timer.end = WorldClock().now + seconds;
    timer.icon->SetSprite(icon);
    // With one timer running, the new one starts at TimerX(1, 1) = 84; the final places for two
    // are -42 and 42.
    timer.x = TimerX(count, count);  // starts to the right of its final place; StepBuffs moves it there
    if (timer.go) {
        Utility::StopAllCoroutines(timer.go);  // the previous effect may still be fading out
        timer.go->SetLocalPosition({timer.x, timer.go->LocalPosition().y, timer.go->LocalPosition().z});
        timer.go->SetLocalScale({1, 1, 1});
        Show(timer.go);
    }
    ActionButtons::MakePixelPerfect(timer.icon, ICON_SIZE, ICON_SIZE);
    m_runningTimers.push_back(index);
}

void BuffTimers::AddConsumEffect(int32_t id, float seconds) {
    const int effect = ItemEffectIndex(id);
    StartTimer(id, seconds, effect < 0 ? "" : buffs.m_itemEffects[size_t(effect)].icon, effect);
    HideOtherEffects(effect);
}

void BuffTimers::AddSupplyBoxEffect(int32_t id, float seconds) {
    const CRefSupplyBoxEffect* row = DataManager::GetRefSupplyBoxEffect(id);
    // Effects of boxes have no entry in m_itemEffects, hence -1.
    StartTimer(id, seconds, row ? row->SupplyBoxIcon : "", -1);
}

void BuffTimers::RemoveConsumEffect(int32_t id) {
    if (ItemTimer* activeTimer = FindTimer(id)) activeTimer->end = WorldClock().now;
}

void BuffTimers::ClearBuff() {
    for (const size_t index : m_runningTimers) buffs.m_itemTimers[index].end = WorldClock().now;
}

void BuffTimers::HideOtherEffects(int effect) {
    // -1 means that the timer has no screen effect of its own, so those on display are left alone.
    if (effect < 0) return;
    for (size_t i = 0; i < buffs.m_itemEffects.size(); ++i)
        if (int(i) != effect) Show(buffs.m_itemEffects[i].go, false);
}

void BuffTimers::StepBuffs() {
    // `i` advances only past timers that are kept, because erasing moves the next one into the
    // same place.
    for (size_t i = 0; i < m_runningTimers.size();) {
        const size_t index = m_runningTimers[i];
        ItemTimer& timer = buffs.m_itemTimers[index];
        const auto secondsLeft = float(timer.end - WorldClock().now);
        timer.gauge->SetAmount(secondsLeft / timer.duration);
        if (secondsLeft > 0) {
            ++i;
            continue;
        }
        Utility::PlayAndHide(timer.anim, "IngameItemTimerOutro");
        // Goes to the back while StartTimer takes from the front, so the widget freed longest ago
        // is reused first and this outro has the most time to finish.
        m_freeTimers.push_back(index);
        m_runningTimers.erase(m_runningTimers.begin() + int(i));
        // If this was the last timer, its own effect is the one not hidden. Otherwise the left
        // neighbour's effect is kept; its index is still valid, as erasing only moved later
        // entries. Nothing is hidden if the leftmost timer ended and others remain.
        if (m_runningTimers.empty())
            HideOtherEffects(timer.effect);
        else if (i > 0)
            HideOtherEffects(buffs.m_itemTimers[m_runningTimers[i - 1]].effect);
    }
    // Runs after the removals so that places are computed from the final count. With three timers
    // they are -84, 0 and 84; when one ends, the others slide to -42 and 42.
    for (size_t i = 0; i < m_runningTimers.size(); ++i) {
        ItemTimer& timer = buffs.m_itemTimers[m_runningTimers[i]];
        const float x = TimerX(i, m_runningTimers.size());
        // `timer.x` holds the target rather than the current position, so a slide starts once per
        // change and not again in each frame.
        if (timer.x == x || !timer.go) continue;
        timer.x = x;
        TweenTo(timer.go, SLIDE_SECONDS, {x, timer.go->LocalPosition().y, timer.go->LocalPosition().z});
    }
}

// -- messages

void BuffTimers::PlayBuffMessage(int32_t id, const std::string& text, float seconds) {
    const CRefSupplyBoxEffect* row = DataManager::GetRefSupplyBoxEffect(id);
    buffs.m_labelMsgSupplyBoxDec->SetText(text);
    buffs.m_sprMsgSupplyBoxIcon->SetSprite(row ? row->SupplyBoxIcon : "");
    // For an unknown id the backgrounds stay as they were and the icon name is empty.
    if (row) {
        Show(buffs.m_objMsgSupplyBoxCommon, row->EffectID != SUPER_POWER_EFFECT);
        Show(buffs.m_objMsgSupplyBoxSuperPower, row->EffectID == SUPER_POWER_EFFECT);
    }
    if (buffs.m_aniMsgSupplyBox)
        Me().Restart("aniMsgSupplyBox", ForAWhile(buffs.m_aniMsgSupplyBox, "IngameMsgSupplyBox",
                                                  [this](bool on) { Show(buffs.m_objMsgSupplyBox, on); }));
    if (buffs.m_parMsgSupplyBox) {
        buffs.m_parMsgSupplyBox->Clear();
        buffs.m_parMsgSupplyBox->Stop();
        Me().Restart("parMsgSupplyBox", Utility::coParticleSystemPlay(buffs.m_parMsgSupplyBox));
    }
    if (!buffs.m_sprMsgSupplyBoxGauge) return;
    buffs.m_sprMsgSupplyBoxGauge->SetAmount(1);
    // Stopped even if `seconds` is 0, or the previous message's routine would keep lowering the
    // gauge that was just filled.
    Me().Stop("timerMsgSupplyBox");
    if (seconds > 0)
        Me().Start("timerMsgSupplyBox", Utility::coWait(MESSAGE_SECONDS,
                                                        [=, this](float progress) {
                                                            // The gauge shows the effect's time, not the
                                                            // message's. For an effect of 5 seconds it has
                                                            // dropped to 0.75 at progress 1; for one of 1 second
                                                            // it reaches 0 at progress 0.8, and `max` holds it
                                                            // there.
                                                            buffs.m_sprMsgSupplyBoxGauge->SetAmount(std::max(
                                                                1 - progress * MESSAGE_SECONDS / seconds, 0.f));
                                                        },
                                                        {}));
}

void BuffTimers::PlayBuffMessage_Spray(int32_t weaponID, const std::string& text) {
    const int index = ItemEffectIndex(weaponID);
    // A weapon without an entry in m_itemEffects gets no message.
    if (index < 0) return;
    const ItemEffect& effect = buffs.m_itemEffects[size_t(index)];
    effect.label->SetText(text);
    // The entry's name is the routine's key: a repeated message restarts its own animation, while
    // entries with other names keep playing.
    Me().Restart(effect.name, ForAWhile(effect.anim, effect.animClip, [go = effect.go](bool on) { Show(go, on); }));
}

void BuffTimers::ShowSuperPowerEffect(bool on) {
    Show(buffs.m_objEffectSupplyBoxSuperPower, on);
    // Without a stored setting, 1 is assumed. For other values BGMOnOff is not called, so the end
    // of super power does not switch the music on against the setting.
    if (Preferences::GetInt("GAME_BGM", 1) == 1) AudioManager::Instance().BGMOnOff(!on);
    // Must come last: SetSuperPowerBGM fades the music out, and BGMOnOff would change the volume during that.
    if (const Ref<BackGroundManager> background = BackGroundManager::Instance_noneCreate())
        background->SetSuperPowerBGM(on);
}
