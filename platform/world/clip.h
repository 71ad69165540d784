// Animation clips: curves that change fields and placements, and the component that plays them.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "core/asset.h"
#include "core/flag.h"
#include "world/component.h"
#include "world/finding.h"

struct ClipEvent {
    float time = 0;
    std::string call;  // name of an operation, called on the ClipPlayer's object
    Value argument;
    FIELDS(time, call, argument)
};
struct ClipTrack;  // one curve

class Clip : public Asset {
public:
    Clip();
    Clip(const Clip&);
    ~Clip() override;
    float length = 0;  // seconds
    bool isLooping = false;
    std::vector<ClipEvent> events;  // sorted by time
    std::vector<ClipTrack> tracks;  // see clip_track.h
    std::vector<Finding> findings;  // errors in its file, logged when it was read
};
std::unique_ptr<Clip> ReadClip(std::string name, std::string_view text);

class ClipPlayer;
class ClipState : public Tracked {  // a clip in a ClipPlayer; to change how Play plays it, set fields of State(name)
public:
    float time = 0, speed = 1, weight = 1;
    int layer = 0;
    bool isLooping = false;
    Ref<Object> animatedRoot;  // limits the clip to this object and those below it
    float Length() const;
    const std::string& Name() const;
    bool IsPlaying() const;
    void Stop();

private:
    friend class ClipPlayer;
    struct Inner;
    explicit ClipState(Ref<Clip> clip, ClipPlayer* player);
    ~ClipState() override;
    std::unique_ptr<Inner> m_inner;
};

struct PlayOptions {
    float fadeSeconds = 0;
    bool playsCopy = false, isQueued = false;
};

class ClipPlayer : public Component {
public:
    ClipPlayer();
    ~ClipPlayer() override;
    std::vector<Ref<Clip>> clips;
    Ref<Clip> defaultClip;
    bool playOnShow = true;

    Ref<ClipState> State(std::string_view name) const;                          // null if there is no such clip
    Ref<ClipState> Play(std::string_view name = {}, PlayOptions options = {});  // empty name: defaultClip
    void Stop();
    void ApplyPose();  // writes the pose of the playing states now
    bool IsPlaying(std::string_view name = {}) const;
    void Advance(float seconds);
    static void AdvanceAll(WorldInner& world, float seconds);  // called by World::Step

    FIELDS(clips, defaultClip, playOnShow)

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class ClipState;
    ClipState* FindOrAddState(const Ref<Clip>& clip) const;
    void Begin(ClipState& state, float fadeSeconds);
    using Stopped = Flag<struct StoppedTag>;
    static constexpr Stopped STOPPED = true, AT_ITS_END = false;
    void Finish(ClipState& state, Stopped isStopped);
    struct Inner;
    std::unique_ptr<Inner> m_inner;
};
