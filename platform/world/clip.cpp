#include "world/clip.h"

#include <algorithm>

#include "core/flag.h"
#include "core/outside.h"
#include "world/clip_mixer.h"
#include "world/inner.h"

COMPONENT(ClipPlayer, Component)
FOR_BUNDLES(ClipPlayer)

namespace {
struct PassedEvent {  // called once all states have moved
    ClipState* state;
    int run;
    ClipEvent event;
};
}  // namespace

using WithEnd = Flag<struct WithEndTag>;
static constexpr WithEnd WITH_END = true, WITHOUT_END = false;

struct ClipState::Inner {
    explicit Inner(ClipState& of) : state(of) {}
    ClipState& state;
    Ref<Clip> clip;
    std::string name;
    ClipPlayer* player = nullptr;
    bool isPlaying = false, isWaiting = false, isCopy = false;
    int run = 0;                        // rises whenever it starts or stops: events of an older run are dropped
    float fade = 1, fadeSpeed = 0;      // the latter a second
    float left = 0, known = -1;         // to the end; the time at which that was so
    std::vector<int> slots;             // for each track of the clip, while it plays
    Ref<Object> boundTo;                // `only`, when they were found
    std::vector<Ref<ClipState>> after;  // queued behind them
    float queuedFade = 0;

    bool IsMoving() const { return isPlaying && !isWaiting; }
    bool IsDue();                                                // it was queued, and those before it have ended
    bool Fade(float seconds);                                    // false: it has faded away
    bool Move(float seconds, std::vector<PassedEvent>& passed);  // false: it has come to its end

private:
    void Hold(std::vector<PassedEvent>& passed);
    void Loop(float from, float step, std::vector<PassedEvent>& passed);
    bool GoToEnd(float from, float step, std::vector<PassedEvent>& passed);
    void Pass(float a, float b, WithEnd withEnd, std::vector<PassedEvent>& passed);
};

struct ClipPlayer::Inner {
    std::vector<ClipState*> states;
    ClipMixer mixer;
    bool isListed = false;  // among the world's players
    std::vector<ClipMixer::Voice> Voices();
};

// -- states
static std::string_view ShortName(std::string_view name) { return name.substr(name.rfind('/') + 1); }

ClipState::ClipState(Ref<Clip> clip, ClipPlayer* player) : m_inner(std::make_unique<Inner>(*this)) {
    isLooping = clip->isLooping;
    m_inner->name = ShortName(clip->name);
    m_inner->clip = std::move(clip);
    m_inner->player = player;
}
ClipState::~ClipState() = default;
float ClipState::Length() const { return m_inner->clip ? m_inner->clip->length : 0; }
const std::string& ClipState::Name() const { return m_inner->name; }
bool ClipState::IsPlaying() const { return m_inner->isPlaying; }
void ClipState::Stop() { m_inner->player->Finish(*this, ClipPlayer::STOPPED); }

// -- playing
ClipPlayer::ClipPlayer() : m_inner(std::make_unique<Inner>()) {}
ClipPlayer::~ClipPlayer() {
    for (Tracked* one : m_inner->states) delete one;
}

ClipState* ClipPlayer::Own(const Ref<Clip>& clip) const {
    for (ClipState* one : m_inner->states)
        if (!one->m_inner->isCopy && one->m_inner->clip == clip) return one;
    m_inner->states.push_back(new ClipState(clip, const_cast<ClipPlayer*>(this)));
    return m_inner->states.back();
}

Ref<ClipState> ClipPlayer::State(std::string_view name) const {
    for (const Ref<Clip>& clip : clips)
        if (clip && ShortName(clip->name) == name) return Own(clip);
    if (defaultClip && ShortName(defaultClip->name) == name) return Own(defaultClip);
    return {};
}

Ref<ClipState> ClipPlayer::Play(std::string_view name, PlayOptions options) {
    if (!Host() || !Host()->IsActive() || !IsEnabled()) return {};
    Ref<ClipState> own = !name.empty() ? State(name) : defaultClip ? Own(defaultClip) : nullptr;
    if (!own || (!options.copy && !options.queue)) {
        if (own) Begin(*own, options.fadeSeconds);
        return own;
    }
    auto* copy = new ClipState(own->m_inner->clip, this);
    copy->speed = own->speed;
    copy->weight = own->weight;
    copy->layer = own->layer;
    copy->isLooping = own->isLooping;
    copy->only = own->only;
    copy->m_inner->isCopy = true;
    if (options.queue)
        for (ClipState* one : m_inner->states)
            if (one->IsPlaying()) copy->m_inner->after.emplace_back(one);
    m_inner->states.push_back(copy);
    if (copy->m_inner->after.empty()) {
        Begin(*copy, options.fadeSeconds);
    } else {
        copy->m_inner->isPlaying = copy->m_inner->isWaiting = true;
        copy->m_inner->queuedFade = options.fadeSeconds;
    }
    return copy;
}

void ClipPlayer::Begin(ClipState& state, float fadeSeconds) {
    ClipState::Inner& inner = *state.m_inner;
    bool isLeaving = inner.fadeSpeed < 0;
    if (inner.isPlaying && !isLeaving) return;
    float speed = fadeSeconds > 0 ? 1 / fadeSeconds : 0;
    for (ClipState* other : std::vector<ClipState*>(m_inner->states)) {
        if (other == &state || other->layer != state.layer || !other->m_inner->IsMoving()) continue;
        if (speed > 0)
            other->m_inner->fadeSpeed = -speed;
        else
            Finish(*other, STOPPED);
    }
    inner.fadeSpeed = speed;
    if (!inner.isPlaying) {
        ++inner.run;
        inner.isPlaying = true;
        // Alone it shows from its first frame on, whatever its share.
        inner.fade = speed > 0 ? 1e-4f : 1;
        inner.known = -1;
        float length = state.Length();
        if (state.speed >= 0 && state.time >= length) state.time = 0;
        if (state.speed < 0 && state.time <= 0) state.time = length;
        if (inner.clip) inner.slots = m_inner->mixer.Bind(*Host(), *inner.clip, state.only);
        inner.boundTo = state.only;
    } else if (speed == 0) {
        inner.fade = 1;
    }
    if (!std::exchange(m_inner->isListed, true)) Host()->InWorld()->players.emplace_back(this);
}

void ClipPlayer::Finish(ClipState& state, Stopped isStopped) {
    ClipState::Inner& inner = *state.m_inner;
    if (isStopped) {
        ++inner.run;
        state.time = 0;
    }
    if (!inner.isPlaying) return;
    inner.isPlaying = inner.isWaiting = false;
    inner.fadeSpeed = 0;
    if (!inner.isCopy) return;
    std::erase(m_inner->states, &state);
    state.Forget();
    Bury(&state);
}

void ClipPlayer::Stop() {
    for (ClipState* one : std::vector<ClipState*>(m_inner->states)) Finish(*one, STOPPED);
}

bool ClipPlayer::IsPlaying(std::string_view name) const {
    for (const ClipState* one : m_inner->states)
        if (one->IsPlaying() && (name.empty() || one->Name() == name)) return true;
    return false;
}

void ClipPlayer::OnEnable() {
    if (playOnShow && defaultClip) Play();
}
void ClipPlayer::OnDisable() { Stop(); }

// -- a state in the frame
bool ClipState::Inner::Fade(float seconds) {
    fade = std::min(fade + fadeSpeed * seconds, 1.f);
    return fade > 0 && clip;
}

bool ClipState::Inner::Move(float seconds, std::vector<PassedEvent>& passed) {
    const float step = seconds * state.speed, from = std::clamp(state.time, 0.f, clip->length);
    if (step == 0) return true;
    if (!state.isLooping) return GoToEnd(from, step, passed);
    if (clip->length > 0)
        Loop(from, step, passed);
    else
        Hold(passed);
    return true;
}

void ClipState::Inner::Hold(std::vector<PassedEvent>& passed) {  // a pose: its events come once
    if (known < 0) Pass(0, 0, WITH_END, passed);
    known = state.time = 0;
}

void ClipState::Inner::Loop(float from, float step, std::vector<PassedEvent>& passed) {
    const float length = clip->length, end = step > 0 ? length : 0;
    float to = from + step;
    for (int rounds = 0; (to >= length || to < 0) && rounds < 100; ++rounds) {
        Pass(from, end, WITH_END, passed);
        from = length - end;
        to += step > 0 ? -length : length;
    }
    state.time = std::clamp(to, 0.f, length);
    Pass(from, state.time, WITHOUT_END, passed);
}

bool ClipState::Inner::GoToEnd(float from, float step, std::vector<PassedEvent>& passed) {
    const float end = step > 0 ? clip->length : 0;
    // Counted down like callers do who wait for the length, so that both see the same last frame.
    if (known != state.time || (left < 0) != (step < 0)) left = end - from;
    left -= step;
    const bool isEnd = step > 0 ? left <= 0 : left >= 0;
    known = state.time = isEnd ? end : std::clamp(from + step, 0.f, clip->length);
    Pass(from, state.time, isEnd, passed);
    return !isEnd;
}

// The events on the way from a to b, those of b itself only `withEnd`.
void ClipState::Inner::Pass(float a, float b, WithEnd withEnd, std::vector<PassedEvent>& passed) {
    const auto add = [&](const ClipEvent& event) {
        const bool isBetween = a <= b ? event.time >= a && event.time < b : event.time <= a && event.time > b;
        if (isBetween || (withEnd && event.time == b)) passed.push_back({&state, run, event});
    };
    if (a <= b)
        std::for_each(clip->events.begin(), clip->events.end(), add);
    else
        std::for_each(clip->events.rbegin(), clip->events.rend(), add);
}

bool ClipState::Inner::IsDue() {
    std::erase_if(after, [](const Ref<ClipState>& before) { return !before || !before->IsPlaying(); });
    return isWaiting && after.empty();
}

// -- all of them
std::vector<ClipMixer::Voice> ClipPlayer::Inner::Voices() {
    std::vector<ClipMixer::Voice> out;
    for (ClipState* state : states) {
        ClipState::Inner& inner = *state->m_inner;
        if (!inner.IsMoving() || !inner.clip) continue;
        if (!(inner.boundTo == state->only)) {
            inner.slots = mixer.Bind(*inner.player->Host(), *inner.clip, state->only);
            inner.boundTo = state->only;
        }
        out.push_back({&*inner.clip, &inner.slots, state->time, state->weight * inner.fade, state->layer});
    }
    return out;
}

void ClipPlayer::Sample() { m_inner->mixer.Write(m_inner->Voices()); }

void ClipPlayer::AdvanceAll(WorldInner& world, float seconds) {
    auto& players = world.players;
    for (size_t i = 0, count = players.size(); i < count; ++i)
        if (Ref<ClipPlayer> one = players[i]) one->Advance(seconds);
    std::erase_if(players, [](const Ref<ClipPlayer>& one) {
        if (one && one->IsPlaying()) return false;
        if (one) one->m_inner->isListed = false, one->m_inner->mixer.Forget();
        return true;
    });
}

void ClipPlayer::Advance(float seconds) {
    std::vector<PassedEvent> passed;
    std::vector<ClipState*> ended;
    for (ClipState* state : std::vector<ClipState*>(m_inner->states)) {
        if (!state->m_inner->IsMoving()) continue;
        if (!state->m_inner->Fade(seconds))
            Finish(*state, STOPPED);
        else if (!state->m_inner->Move(seconds, passed))
            ended.push_back(state);
    }
    auto voices = m_inner->Voices();  // the ended ones show their last pose
    for (ClipState* state : ended) Finish(*state, AT_ITS_END);
    m_inner->mixer.Write(std::move(voices));
    for (ClipState* state : std::vector<ClipState*>(m_inner->states)) {
        if (!state->m_inner->IsDue()) continue;
        state->m_inner->isPlaying = state->m_inner->isWaiting = false;
        Begin(*state, state->m_inner->queuedFade);
    }
    for (const auto& [state, run, event] : passed) {
        if (state->m_inner->run != run || !Host()) continue;
        Host()->Receive(event.call, event.argument ? std::span(&event.argument, 1) : std::span<const Value>());
    }
}
