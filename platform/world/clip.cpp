#include "world/clip.h"

#include "core/outside.h"
#include "world/clip_track.h"
#include "world/inner.h"

COMPONENT(ClipPlayer, Component)
FOR_BUNDLES(ClipPlayer)

struct ClipState::Inner {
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
};

struct ClipPlayer::Inner {
    std::vector<ClipState*> states;
    ClipMixer mixer;
    bool isListed = false;  // among the world's players
    std::vector<ClipMixer::Voice> Voices();
};

// -- states
static std::string_view ShortName(std::string_view name) { return name.substr(name.rfind('/') + 1); }

ClipState::ClipState(Ref<Clip> clip, ClipPlayer* player) : m_inner(std::make_unique<Inner>()) {
    isLooping = clip->isLooping;
    m_inner->name = ShortName(clip->name);
    m_inner->clip = std::move(clip);
    m_inner->player = player;
}
ClipState::~ClipState() = default;
float ClipState::Length() const { return m_inner->clip ? m_inner->clip->length : 0; }
const std::string& ClipState::Name() const { return m_inner->name; }
bool ClipState::IsPlaying() const { return m_inner->isPlaying; }
void ClipState::Stop() { m_inner->player->Finish(*this, true); }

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
    for (ClipState* one : std::vector<ClipState*>(m_inner->states)) {
        if (one == &state || one->layer != state.layer || !one->IsPlaying() || one->m_inner->isWaiting) continue;
        if (speed > 0)
            one->m_inner->fadeSpeed = -speed;
        else
            Finish(*one, true);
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
    if (!std::exchange(m_inner->isListed, true)) Host()->Place()->players.emplace_back(this);
}

void ClipPlayer::Finish(ClipState& state, bool isStopped) {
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
    for (ClipState* one : std::vector<ClipState*>(m_inner->states)) Finish(*one, true);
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

// -- the frame
namespace {
struct Fired {
    ClipState* state;
    int run;
    ClipEvent event;
};
}  // namespace

std::vector<ClipMixer::Voice> ClipPlayer::Inner::Voices() {
    std::vector<ClipMixer::Voice> out;
    for (ClipState* one : states) {
        ClipState::Inner& inner = *one->m_inner;
        if (!inner.isPlaying || inner.isWaiting || !inner.clip) continue;
        if (!(inner.boundTo == one->only)) {
            inner.slots = mixer.Bind(*inner.player->Host(), *inner.clip, one->only);
            inner.boundTo = one->only;
        }
        out.push_back({&*inner.clip, &inner.slots, one->time, one->weight * inner.fade, one->layer});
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

// The events passed on the way from a to b, those of b itself only at the end.
static void Collect(const Clip& clip, float a, float b, bool isEnd, const std::function<void(const ClipEvent&)>& fire) {
    if (a <= b) {
        for (const ClipEvent& one : clip.events)
            if (one.time >= a && (one.time < b || (isEnd && one.time == b))) fire(one);
    } else {
        for (size_t i = clip.events.size(); i-- > 0;)
            if (const ClipEvent& one = clip.events[i]; one.time <= a && (one.time > b || (isEnd && one.time == b)))
                fire(one);
    }
}

void ClipPlayer::Advance(float seconds) {
    std::vector<Fired> fired;
    std::vector<ClipState*> ended;
    for (ClipState* state : std::vector<ClipState*>(m_inner->states)) {
        ClipState::Inner& inner = *state->m_inner;
        if (!inner.isPlaying || inner.isWaiting) continue;
        inner.fade = std::min(inner.fade + inner.fadeSpeed * seconds, 1.f);
        if (inner.fade <= 0 || !inner.clip) {
            Finish(*state, true);
            continue;
        }
        auto fire = [&](const ClipEvent& one) { fired.push_back({state, inner.run, one}); };
        const Clip& clip = *inner.clip;
        float length = clip.length, step = seconds * state->speed, from = std::clamp(state->time, 0.f, length);
        if (step == 0) continue;
        if (state->isLooping && length <= 0) {  // a pose that is held
            if (inner.known < 0) Collect(clip, 0, 0, true, fire);
            inner.known = state->time = 0;
            continue;
        }
        if (state->isLooping) {
            float to = from + step;
            for (int rounds = 0; (to >= length || to < 0) && rounds < 100; ++rounds) {
                float end = step > 0 ? length : 0;
                Collect(clip, from, end, true, fire);
                from = length - end;
                to += step > 0 ? -length : length;
            }
            to = std::clamp(to, 0.f, length);
            Collect(clip, from, to, false, fire);
            state->time = to;
            continue;
        }
        // Counted down like callers do who wait for the length, so that both see the same last frame.
        if (inner.known != state->time || (inner.left < 0) != (step < 0)) inner.left = step > 0 ? length - from : -from;
        inner.left -= step;
        bool isEnd = step > 0 ? inner.left <= 0 : inner.left >= 0;
        float end = step > 0 ? length : 0;
        state->time = isEnd ? end : std::clamp(from + step, 0.f, length);
        inner.known = state->time;
        Collect(clip, from, state->time, isEnd, fire);
        if (isEnd) ended.push_back(state);
    }
    auto voices = m_inner->Voices();  // the ended ones show their last pose
    for (ClipState* one : ended) Finish(*one, false);
    m_inner->mixer.Write(std::move(voices));
    for (ClipState* one : std::vector<ClipState*>(m_inner->states)) {
        ClipState::Inner& inner = *one->m_inner;
        if (!inner.isWaiting) continue;
        std::erase_if(inner.after, [](const Ref<ClipState>& before) { return !before || !before->IsPlaying(); });
        if (!inner.after.empty()) continue;
        inner.isPlaying = inner.isWaiting = false;
        Begin(*one, inner.queuedFade);
    }
    for (const Fired& one : fired) {
        if (one.state->m_inner->run != one.run || !Host()) continue;
        Host()->Receive(one.event.call,
                        one.event.argument ? std::span(&one.event.argument, 1) : std::span<const Value>());
    }
}
