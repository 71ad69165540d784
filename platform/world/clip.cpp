/*
 * Plays clips on an object: keeps a state per clip, advances time and fades, and passes the
 * resulting poses to a mixer. Play leads to Begin, which fades or stops other states of the same
 * layer and lists the player in its world; AdvanceAll then advances the listed players and drops
 * those with nothing left to play. Within a step, states advance first, then the pose is written,
 * then queued states start, and events are called last, because their handlers may start or stop
 * clips. `runNumber` ties a collected event to the run it came from.
 */
#include "world/clip.h"

#include <algorithm>

#include "core/bundle_rules.h"
#include "core/flag.h"
#include "world/clip_mixer.h"
#include "world/inner.h"

COMPONENT(ClipPlayer, Component)
FOR_BUNDLES(ClipPlayer)

namespace {
struct PassedEvent {  // an event whose time was reached; called after all states have been updated
    ClipState* state;
    int runNumber;
    ClipEvent event;
};
}  // namespace

using WithEnd = Flag<struct WithEndTag>;
static constexpr WithEnd WITH_END = true, WITHOUT_END = false;

struct ClipState::Inner {
    explicit Inner(ClipState& owner) : state(owner) {}
    ClipState& state;
    Ref<Clip> clip;
    std::string name;
    ClipPlayer* player = nullptr;
    // A queued state has both isPlaying and isWaiting set. isTemporary marks copies made by Play,
    // which are deleted when they finish.
    bool isPlaying = false, isWaiting = false, isTemporary = false;
    int runNumber = 0;                         // increases with each start and stop: events of older runs are dropped
    float fade = 1, fadeSpeed = 0;             // fadeSpeed: change per second
    float timeLeft = 0, lastTime = -1;         // time left and value of `time` after the last step; unused by Loop()
    std::vector<int> slotIndices;              // the mixer's slot for each track, while playing
    Ref<Object> slotsRoot;                     // the `animatedRoot` for which `slotIndices` were found
    std::vector<Ref<ClipState>> predecessors;  // must end before this queued state starts
    float queuedFadeSeconds = 0;

    bool IsAdvancing() const { return isPlaying && !isWaiting; }
    bool IsDue();              // true if queued, and the states before it have ended
    bool Fade(float seconds);  // false if the state must stop: it has faded out, or its clip was destroyed
    bool Advance(float seconds, std::vector<PassedEvent>& passedEvents);  // false at its end

private:
    void HoldPose(std::vector<PassedEvent>& passedEvents);
    void Loop(float from, float step, std::vector<PassedEvent>& passedEvents);
    bool AdvanceUntilEnd(float from, float step, std::vector<PassedEvent>& passedEvents);
    void CollectEvents(float from, float to, WithEnd withEnd, std::vector<PassedEvent>& passedEvents);
};

struct ClipPlayer::Inner {
    std::vector<ClipState*> states;
    ClipMixer mixer;
    bool isListed = false;  // is in WorldInner::clipPlayers
    std::vector<ClipMixer::Input> MixerInputs();
};

// -- clip states
static std::string_view ShortName(std::string_view name) { return name.substr(name.rfind('/') + 1); }

ClipState::ClipState(Ref<Clip> clip, ClipPlayer* player) : m_inner(std::make_unique<Inner>(*this)) {
    isLooping = clip->isLooping;
    // "ui/open" becomes "open". Without a slash, rfind gives npos, and npos + 1 is 0, so the whole
    // name stays. `clip` is read here before it is moved from below.
    m_inner->name = ShortName(clip->name);
    m_inner->clip = std::move(clip);
    m_inner->player = player;
}
ClipState::~ClipState() = default;
float ClipState::Length() const { return m_inner->clip ? m_inner->clip->length : 0; }
const std::string& ClipState::Name() const { return m_inner->name; }
bool ClipState::IsPlaying() const { return m_inner->isPlaying; }
void ClipState::Stop() { m_inner->player->Finish(*this, ClipPlayer::STOPPED); }

// -- starting and stopping clips
ClipPlayer::ClipPlayer() : m_inner(std::make_unique<Inner>()) {}
ClipPlayer::~ClipPlayer() {
    for (Tracked* state : m_inner->states) delete state;
}

ClipState* ClipPlayer::FindOrAddState(const Ref<Clip>& clip) const {
    // Copies are skipped, so that settings written to State(name) stay with the clip's lasting
    // state and apply to later calls of Play.
    for (ClipState* state : m_inner->states)
        if (!state->m_inner->isTemporary && state->m_inner->clip == clip) return state;
    m_inner->states.push_back(new ClipState(clip, const_cast<ClipPlayer*>(this)));
    return m_inner->states.back();
}

Ref<ClipState> ClipPlayer::State(std::string_view name) const {
    for (const Ref<Clip>& clip : clips)
        if (clip && ShortName(clip->name) == name) return FindOrAddState(clip);
    if (defaultClip && ShortName(defaultClip->name) == name) return FindOrAddState(defaultClip);
    return {};
}

Ref<ClipState> ClipPlayer::Play(std::string_view name, PlayOptions options) {
    if (!Host() || !Host()->IsActive() || !IsEnabled()) return {};
    Ref<ClipState> original = !name.empty() ? State(name) : defaultClip ? FindOrAddState(defaultClip) : nullptr;
    // A plain Play uses the lasting state itself; only copies and queued clips need a state of
    // their own.
    if (!original || (!options.playsCopy && !options.isQueued)) {
        if (original) Begin(*original, options.fadeSeconds);
        return original;
    }
    auto* copy = new ClipState(original->m_inner->clip, this);
    copy->speed = original->speed;
    copy->weight = original->weight;
    copy->layer = original->layer;
    copy->isLooping = original->isLooping;
    copy->animatedRoot = original->animatedRoot;
    copy->m_inner->isTemporary = true;
    // Runs before the copy joins the list, or it would wait for itself. Waiting states count too:
    // if A plays and B is queued, C waits for both. States of all layers are included.
    if (options.isQueued)
        for (ClipState* state : m_inner->states)
            if (state->IsPlaying()) copy->m_inner->predecessors.emplace_back(state);
    m_inner->states.push_back(copy);
    if (copy->m_inner->predecessors.empty()) {
        Begin(*copy, options.fadeSeconds);
    } else {
        copy->m_inner->isPlaying = copy->m_inner->isWaiting = true;
        copy->m_inner->queuedFadeSeconds = options.fadeSeconds;
    }
    return copy;
}

void ClipPlayer::Begin(ClipState& state, float fadeSeconds) {
    ClipState::Inner& inner = *state.m_inner;
    bool isFadingOut = inner.fadeSpeed < 0;
    // Playing again what already plays changes nothing, neither its time nor the other states.
    if (inner.isPlaying && !isFadingOut) return;
    // A fade of 0.25 seconds gives a speed of 4 per second; 0 means to switch at once.
    float speed = fadeSeconds > 0 ? 1 / fadeSeconds : 0;
    // Goes through a copy of the list, because Finish removes temporary states from the original.
    for (ClipState* other : std::vector<ClipState*>(m_inner->states)) {
        if (other == &state || other->layer != state.layer || !other->m_inner->IsAdvancing()) continue;
        if (speed > 0)
            other->m_inner->fadeSpeed = -speed;
        else
            Finish(*other, STOPPED);
    }
    inner.fadeSpeed = speed;
    // A state caught while fading out skips this block: it keeps its time and fades in again from
    // its present strength.
    if (!inner.isPlaying) {
        ++inner.runNumber;
        inner.isPlaying = true;
        // Fades in from almost 0. Weights are relative, so a clip that plays alone has full effect from the start.
        inner.fade = speed > 0 ? 1e-4f : 1;
        // Marks a fresh start: HoldPose then collects its events once, and AdvanceUntilEnd
        // computes `timeLeft` anew.
        inner.lastTime = -1;
        float length = state.Length();
        // A clip that ended keeps its last time, so it must be set back to its start, which is the
        // clip's end when playing backwards.
        if (state.speed >= 0 && state.time >= length) state.time = 0;
        if (state.speed < 0 && state.time <= 0) state.time = length;
        if (inner.clip) inner.slotIndices = m_inner->mixer.BindTracks(*Host(), *inner.clip, state.animatedRoot);
        inner.slotsRoot = state.animatedRoot;
    } else if (speed == 0) {
        inner.fade = 1;
    }
    if (!std::exchange(m_inner->isListed, true)) Host()->OwnWorld()->clipPlayers.emplace_back(this);
}

void ClipPlayer::Finish(ClipState& state, Stopped isStopped) {
    ClipState::Inner& inner = *state.m_inner;
    // Stopping drops events already collected but not yet called, and rewinds. A state that
    // reaches its end keeps both its time and its last events.
    if (isStopped) {
        ++inner.runNumber;
        state.time = 0;
    }
    if (!inner.isPlaying) return;
    inner.isPlaying = inner.isWaiting = false;
    inner.fadeSpeed = 0;
    if (!inner.isTemporary) return;
    std::erase(m_inner->states, &state);
    state.Forget();
    // Not deleted at once, because Advance still uses the state after this: the mixer's inputs
    // point to its slots, and collected events point to the state.
    DeleteLater(&state);
}

void ClipPlayer::Stop() {
    for (ClipState* state : std::vector<ClipState*>(m_inner->states)) Finish(*state, STOPPED);
}

bool ClipPlayer::IsPlaying(std::string_view name) const {
    // Queued states that still wait count as playing. An empty name matches any state.
    for (const ClipState* state : m_inner->states)
        if (state->IsPlaying() && (name.empty() || state->Name() == name)) return true;
    return false;
}

void ClipPlayer::OnEnable() {
    if (playOnShow && defaultClip) Play();
}
void ClipPlayer::OnDisable() { Stop(); }

// -- updating a state
bool ClipState::Inner::Fade(float seconds) {
    // With fade 1 and speed -4, a step of 0.1 seconds leaves 0.6. The cap at 1 ends a fade-in
    // without resetting its speed.
    fade = std::min(fade + fadeSpeed * seconds, 1.f);
    // Must be checked before Advance, which reads the clip without testing it.
    return fade > 0 && clip;
}

bool ClipState::Inner::Advance(float seconds, std::vector<PassedEvent>& passedEvents) {
    const float step = seconds * state.speed, from = std::clamp(state.time, 0.f, clip->length);
    // At speed 0 the state is paused: it keeps playing and showing its pose, but passes no events.
    if (step == 0) return true;
    if (!state.isLooping) return AdvanceUntilEnd(from, step, passedEvents);
    if (clip->length > 0)
        Loop(from, step, passedEvents);
    else
        HoldPose(passedEvents);
    return true;
}

void ClipState::Inner::HoldPose(std::vector<PassedEvent>& passedEvents) {  // for looping clips of length 0
    if (lastTime < 0) CollectEvents(0, 0, WITH_END, passedEvents);         // once per start
    lastTime = state.time = 0;
}

void ClipState::Inner::Loop(float from, float step, std::vector<PassedEvent>& passedEvents) {
    const float length = clip->length, end = step > 0 ? length : 0;
    float to = from + step;
    // With length 1, from 0.9 and step 0.3, `to` is 1.2: events from 0.9 to 1 are collected, then
    // `from` becomes 0 and `to` 0.2. The limit of 100 rounds bounds the work when a step is far
    // longer than the clip.
    for (int rounds = 0; (to >= length || to < 0) && rounds < 100; ++rounds) {
        CollectEvents(from, end, WITH_END, passedEvents);
        // Jumps to the opposite end: 0 when playing forwards, `length` when playing backwards.
        from = length - end;
        to += step > 0 ? -length : length;
    }
    // Clamped because `to` can still be out of range after the last permitted round.
    state.time = std::clamp(to, 0.f, length);
    CollectEvents(from, state.time, WITHOUT_END, passedEvents);
}

bool ClipState::Inner::AdvanceUntilEnd(float from, float step, std::vector<PassedEvent>& passedEvents) {
    const float end = step > 0 ? clip->length : 0;
    // `timeLeft` is only computed again if the clip's time or direction was changed since the last step.
    if (lastTime != state.time || (timeLeft < 0) != (step < 0)) timeLeft = end - from;
    // Has the sign of the step: backwards from 0.3 it starts at -0.3, and a step of -0.1 leaves
    // -0.2. The end is reached when it gets to 0 or crosses it.
    timeLeft -= step;
    const bool hasEnded = step > 0 ? timeLeft <= 0 : timeLeft >= 0;
    lastTime = state.time = hasEnded ? end : std::clamp(from + step, 0.f, clip->length);
    // Events exactly at the new time are left for the next step, which starts there. After the
    // last step there is no next one, so those at the end are included now.
    CollectEvents(from, state.time, hasEnded, passedEvents);
    return !hasEnded;
}

// Collects the events between a and b. Includes those at b if `withEnd` is set.
void ClipState::Inner::CollectEvents(float a, float b, WithEnd withEnd, std::vector<PassedEvent>& passedEvents) {
    const auto addIfPassed = [&](const ClipEvent& event) {
        // Includes a but not b, in both directions, so that steps following one another don't
        // collect an event twice: 0.2 to 0.5 takes an event at 0.2 and leaves one at 0.5.
        const bool isBetween = a <= b ? event.time >= a && event.time < b : event.time <= a && event.time > b;
        if (isBetween || (withEnd && event.time == b)) passedEvents.push_back({&state, runNumber, event});
    };
    // Backwards, the sorted events are visited in reverse, so that they are called in the order in
    // which they are passed.
    if (a <= b)
        std::for_each(clip->events.begin(), clip->events.end(), addIfPassed);
    else
        std::for_each(clip->events.rbegin(), clip->events.rend(), addIfPassed);
}

bool ClipState::Inner::IsDue() {
    std::erase_if(predecessors,
                  [](const Ref<ClipState>& predecessor) { return !predecessor || !predecessor->IsPlaying(); });
    // Without the test of isWaiting, ordinary states would be due as well, since they have no
    // predecessors.
    return isWaiting && predecessors.empty();
}

// -- updating all players
std::vector<ClipMixer::Input> ClipPlayer::Inner::MixerInputs() {
    std::vector<ClipMixer::Input> out;
    for (ClipState* state : states) {
        ClipState::Inner& inner = *state->m_inner;
        if (!inner.IsAdvancing() || !inner.clip) continue;
        // `animatedRoot` is a public field and may change while the clip plays; its tracks must
        // then be bound to the new objects.
        if (!(inner.slotsRoot == state->animatedRoot)) {
            inner.slotIndices = mixer.BindTracks(*inner.player->Host(), *inner.clip, state->animatedRoot);
            inner.slotsRoot = state->animatedRoot;
        }
        // Points into the state and its clip, so the inputs must be written before either is
        // destroyed.
        out.push_back({&*inner.clip, &inner.slotIndices, state->time, state->weight * inner.fade, state->layer});
    }
    return out;
}

// Writes the current times without advancing them, and calls no events.
void ClipPlayer::ApplyPose() { m_inner->mixer.Write(m_inner->MixerInputs()); }

void ClipPlayer::AdvanceAll(WorldInner& world, float seconds) {
    auto& clipPlayers = world.clipPlayers;
    // Uses indices and a fixed count, because event handlers may start other players and so
    // enlarge the list. Those first advance in the next step.
    for (size_t i = 0, count = clipPlayers.size(); i < count; ++i)
        if (Ref<ClipPlayer> player = clipPlayers[i]) player->Advance(seconds);
    std::erase_if(clipPlayers, [](const Ref<ClipPlayer>& player) {
        if (player && player->IsPlaying()) return false;
        // Clearing isListed lets a later Begin put the player on the list again.
        if (player) player->m_inner->isListed = false, player->m_inner->mixer.ClearSlots();
        return true;
    });
}

void ClipPlayer::Advance(float seconds) {
    std::vector<PassedEvent> passedEvents;
    std::vector<ClipState*> endedStates;
    for (ClipState* state : std::vector<ClipState*>(m_inner->states)) {
        if (!state->m_inner->IsAdvancing()) continue;
        if (!state->m_inner->Fade(seconds))
            Finish(*state, STOPPED);
        else if (!state->m_inner->Advance(seconds, passedEvents))
            endedStates.push_back(state);
    }
    auto inputs = m_inner->MixerInputs();  // includes ended states, which show their last pose
    // Comes after MixerInputs, which leaves out states that no longer play.
    for (ClipState* state : endedStates) Finish(*state, AT_ITS_END);
    m_inner->mixer.Write(std::move(inputs));
    for (ClipState* state : std::vector<ClipState*>(m_inner->states)) {
        if (!state->m_inner->IsDue()) continue;
        // Begin would return at once for a state that is marked as playing. As the pose was
        // already written above, the queued clip first shows in the next step or with ApplyPose.
        state->m_inner->isPlaying = state->m_inner->isWaiting = false;
        Begin(*state, state->m_inner->queuedFadeSeconds);
    }
    for (const auto& [state, runNumber, event] : passedEvents) {
        // An earlier handler may have stopped or restarted this state, which changes its number,
        // or left the player without an object.
        if (state->m_inner->runNumber != runNumber || !Host()) continue;
        // An empty argument means a call without arguments, not one with an empty value.
        Host()->Receive(event.call, event.argument ? std::span(&event.argument, 1) : std::span<const Value>());
    }
}
