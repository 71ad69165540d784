// Shows marks and gauges of current effects on a player's badge.
#include <algorithm>
#include <limits>

#include "core/text.h"
#include "game/battle/display/battle_view.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/player/network_player.h"
#include "game/battle/weapons/thrown/weaken.h"
#include "game/foundation/for_a_while.h"
#include "game/foundation/frame_routines.h"

// Indexed by the restriction passed to SetStunGauge: 0 picks the first text, 1 the second.
static constexpr const char* RESTRICTION_TEXT[] = {"IngameStunMsg", "IngameShockMsg"};
static constexpr float KILL_CARD_SECONDS = 3;

static void SetValue(const Ref<Slider>& slider, float value) {
    if (slider) slider->SetValue(value);
}

void UIIngameProfile::PlayMark(const Ref<Object>& mark, const char* clip) {
    // The clip's name is also the routine's name. Different marks can therefore run side by side,
    // the same mark restarts, and ShowSpray can stop its own mark by that string.
    if (mark) Restart(clip, ForAWhile(mark->Get<ClipPlayer>(), clip, [mark](bool on) { Show(mark, on); }));
}
void UIIngameProfile::ShowSpray(bool on) {
    if (on)
        PlayMark(stateSpray, "IngameSpray");
    else
        Stop("IngameSpray");
}
void UIIngameProfile::PlayHeadshot() { PlayMark(m_objectHeadshot, "IngameHeadshot"); }

void UIIngameProfile::PlayTakeOff(float seconds) {
    Restart("PlayTakeOff", ForAWhile(seconds, [this](bool on) { Show(m_labelTakeOff, on); }));
}

void UIIngameProfile::SetCrown(int count) {
    // A count of zero or less hides the crown, though the label is still written.
    Show(Crown, count > 0);
    LabelCrown->SetText(std::to_string(count));
}
// Only tints the background and leaves the count alone. It needs m_team, so Init calls it after
// storing the team.
void UIIngameProfile::SetCrown() {
    sprCrownBG->SetTint(m_team == CommonDefine::Team::ENEMY ? colorCrownB : colorCrownA);
}

// -- gauges

void UIIngameProfile::SetStunGauge(int restriction, float value, bool on) {
    Show(m_stunGaugeObject, on);
    Show(m_stunGauge, on);
    Show(m_stunGaugeBG, on);
    // Any other restriction leaves the previous text in place, while the gauge still takes the new
    // value.
    if (restriction >= 0 && size_t(restriction) < std::size(RESTRICTION_TEXT))
        m_stunText->SetTerm(RESTRICTION_TEXT[restriction]);
    SetValue(m_stunGauge, value);
}

// Always hidden: the flame thrower reports its level only when equipped or put away, not while it fires.
void UIIngameProfile::SetOilGauge(float value, bool) {
    Show(m_oilObject, false);
    SetValue(m_oilGauge, value);
}

void UIIngameProfile::SetTimeBomb(Ref<Weaken> bomb) {
    // While one bomb is tracked, later ones are not taken over here; RemoveTimeBomb finds them in
    // the local player's list when the tracked one is gone.
    if (!TimeBombObject || m_timeBombTarget) return;
    m_timeBombTarget = bomb;
    Show(TimeBombObject);
}

// Once the bomb has exploded, the gauge shows the next one to explode.
void UIIngameProfile::RemoveTimeBomb() {
    // Runs in every late frame, so it leaves early while the gauge is hidden. Only SetTimeBomb
    // brings the gauge back.
    if (!TimeBombObject || !TimeBombObject->IsActiveSelf()) return;
    const auto isLive = [](const Ref<Weaken>& bomb) {
        return bomb && bomb->Host()->IsActive() && bomb->TimeRange() > 0;
    };
    // Searches only when the tracked bomb is gone, inactive or out of time, so the gauge doesn't
    // jump between live bombs. With 2.5, 0 and 1.2 left on the list, the one with 1.2 is chosen.
    if (!isLive(m_timeBombTarget)) {
        m_timeBombTarget = {};
        float leastTime = std::numeric_limits<float>::max();
        if (const Ref<NetworkPlayer> localPlayer = BattleView::LocalPlayer())
            for (const Ref<Weaken>& bomb : localPlayer->WeakenList)
                if (isLive(bomb) && bomb->TimeRange() < leastTime) {
                    leastTime = bomb->TimeRange();
                    m_timeBombTarget = bomb;
                }
        // With no live bomb left the target is empty, so this hides the gauge and ends the search
        // on later frames.
        Show(TimeBombObject, bool(m_timeBombTarget));
    }
    if (m_timeBombTarget) SetValue(TimeBombBar, m_timeBombTarget->TimeRange());
}

// -- combos and kill counts

void UIIngameProfile::SetAttackStrike(int strikes, float) {
    // An inactive badge ignores the strike, so no combo mark is left switched on for when the
    // badge returns.
    if (!m_spriteChainCombo || !Host()->IsActive()) return;
    Show(m_spriteChainCombo);
    m_spriteChainCombo->SetSprite(Format("teamchain{0}", strikes));
    // The size goes to the parent, apart from the sprite that carries the clip. Each strike above
    // 2 adds a tenth: 2 gives 1.0 and 5 gives 1.3.
    if (const Ref<Object> holder = m_spriteChainCombo->Host()->Parent())
        holder->SetLocalScale(Vector3(1 + float(strikes - 2) * 0.1f));
    Utility::Replay(m_spriteChainCombo->Host()->Get<ClipPlayer>(), "ChainCombo2");
}

void UIIngameProfile::PlayKillDeath(const std::string& name, int kills, int deaths) {
    // The name is escaped so that characters typed by a player aren't read as text codes.
    labelYour->SetTerm("IngameKillYouMsg", EscapeText(name));
    labelKillDeath->SetTerm("IngameKillCount", kills, deaths);
    // A further kill within the three seconds restarts the card, so the new text gets its full
    // time.
    Restart("PlayKillDeath", ForAWhile(KILL_CARD_SECONDS, [this](bool on) { Show(objectKillShot, on); }));
}
