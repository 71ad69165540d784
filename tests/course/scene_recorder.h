// Records what a player sees and hears of a fight. Call Begin, then Observe a few times per second and OnFrame each
// frame, and finally TakeEvents; it returns one event per line:
//
//     'EXPLOSION_CAR'@enemy at 0.2 s     a sound, where it is heard and when it begins
//     'UI_Count' 3 times at 1.3 s        it begins three times, first after 1.3 seconds
//     +StunStar@enemy ×2 at 0.5 s 1.5 s  appeared near the enemy in twice its size, and disappeared after 1.5 seconds
//     -enemy's vehicle                   disappeared
//     ~enemy's rider (Soot) _Blend 0.4   changed its look, here by this texture and this value of its material
//     =Arrow in enemy's rider (0 1 0.2)  is attached, at this place in tens of units
//     enemy:run                          a state, such as the rider's clip
//     enemy's axe:in Hand turned by 75°  the object that carries an item, and how it holds it
#pragma once
#include <map>
#include <set>
#include <unordered_map>
#include <unordered_set>

#include "audio/audio.h"
#include "game/battle/player/network_player.h"
#include "tests/course/screen_change_recorder.h"

class SceneRecorder {
public:
    // "own", "mate", "mate2", "enemy", "enemy2" …, in the order of their slots.
    static std::string NameOf(const NetworkPlayer& player);
    explicit SceneRecorder(World& world);

    void Begin();
    // Returns what is seen and heard now.
    std::string Describe();
    void Observe();
    void OnFrame();  // call it each frame, since some sounds are short
    using WithTimes = Flag<struct WithTimesTag>;
    static constexpr WithTimes WITH_TIMES = true, WITHOUT_TIMES = false;
    std::string TakeEvents(WithTimes hasTimes = WITH_TIMES);
    std::string ScreenChanges() const;
    // Groups the events by their begin, rounded to seconds.
    std::string EventsBySecond() const;
    // Returns what still differs from the beginning.
    std::string RemainingChanges();

    // The equipment of the figures on screens. Events don't contain it, because the models may load at any time.
    std::string DescribeFigures() const;

private:
    // References instead of pointers: a new object may have the address of a destroyed one.
    using ObjectSet = std::unordered_set<Ref<Object>>;
    struct ObjectInfo {
        Ref<Object> object;
        std::string name;
        Ref<Object> owner;
        bool isDrawn = false;  // if false, only its child objects are drawn
    };
    struct Flight {  // an object's first and latest location, such as "@enemy"
        std::string name, from, to;
    };
    struct VisibleTime {  // since when an object has been visible
        std::string event;
        double begin = 0;
        bool hasRandomEnd = false;
    };
    struct Event {
        double begin = 0;                       // seconds since Begin; -1 for flights, whose time isn't recorded
        double seconds = 0;                     // longest time until the object disappeared; 0 if unknown or random
        float size = 1, volume = 1, pitch = 1;  // size and volume: maxima since the latest appearance
        int count = 0;                          // how often the sound began; 0 for other events
        std::string place, textures;            // places are relative to the nearest fighter, or to the camera
        std::map<std::string, Vector4> values;  // the material's changed values, each at its largest change

        std::string Details(WithTimes hasTimes) const {
            std::string text = place + textures;
            for (const auto& [name, value] : values) {
                text += " " + name;
                for (int i = 0; i < (value == Vector4(value.x) ? 1 : 4); ++i) text += Format(" {0:0.0}", value[i]);
            }
            text += SizeText(size);
            if (volume != 1) text += Format(" volume {0:0.0}", volume);
            if (std::abs(pitch - 1) > 0.05f) text += Format(" pitch {0:0.0}", pitch);
            if (count > 1) text += Format(" {0} times", count);
            if (hasTimes && begin >= 0) text += Format(" at {0:0.0} s", begin);
            if (hasTimes && seconds > 0) text += Format(" {0:0.0} s", seconds);
            return text;
        }
    };
    struct Sound {
        std::string event;
        double end = 0;      // if the sound stops before this time, it was cut off
        float position = 0;  // of the latest one that its source plays, in seconds
    };
    struct PlaceSum {  // sum of the places of a part's renderers
        Vector3 sum{0};
        float count = 0;
        Vector3 Middle() const { return sum / std::max(count, 1.f); }
    };
    struct Shading {
        std::string text;  // shaders, colours and textures
        std::map<std::string, Vector4> values;
        bool operator==(const Shading& other) const { return text == other.text; }
    };
    struct Movement {  // a fighter's movement
        Vector3 lastPlace{0}, velocity{0}, maxVelocity{0};
        double begin = 0, end = 0;
        int turns = 0;  // reversals of direction

        void MoveTo(const Vector3& place, double now) {
            if (end > 0 && now > end) {
                const Vector3 newVelocity = (place - lastPlace) / float(now - end);
                // Not for a rounding error: some vehicles drive back as fast as ahead.
                if (length(newVelocity) > 1.001f * length(maxVelocity)) maxVelocity = newVelocity;
                turns += length(newVelocity) > 1 && dot(newVelocity, velocity) < 0;
                velocity = newVelocity;
            } else {
                begin = now;
            }
            lastPlace = place, end = now;
        }
        // Vehicles that take their places drive diagonally at slightly different angles: this counts as ahead or back.
        static std::string Name(const Vector3& velocity) {
            if (std::abs(velocity.x) > 2 * std::abs(velocity.z)) return velocity.x > 0 ? "right" : "left";
            return velocity.z > 0 ? "ahead" : "back";
        }
        std::string DrivingStyle() const {  // empty for normal driving
            constexpr float RACING_SPEED = 150, JUMPING_SPEED = 1500, MAX_TURNS_PER_SECOND = 4;
            if (float(turns) > MAX_TURNS_PER_SECOND * float(end - begin)) return " wavers";
            const float maxSpeed = length(maxVelocity);
            return maxSpeed > JUMPING_SPEED ? " jumps" : maxSpeed > RACING_SPEED ? " races " + Name(maxVelocity) : "";
        }
    };
    using Sounds = std::unordered_map<Ref<AudioSource>, std::map<std::string, Sound>>;  // by source and sound name
    struct Scene {
        std::unordered_map<Ref<Object>, ObjectInfo> objects;                    // effects, widgets, other objects
        std::map<std::string, std::unordered_map<Ref<Object>, Shading>> parts;  // by fighter's part, then by renderer
        std::map<std::string, std::set<std::string>> textures;                  // by fighter's part
        std::map<std::string, PlaceSum> places;              // by part, relative to vehicle or camera
        std::map<std::string, std::string> states;           // such as the riders' clips and the camera's zoom
        std::unordered_map<Ref<Object>, std::string> links;  // lines from fighter to fighter, and stuck projectiles
    };

    static float VolumeOf(const AudioSource& source);
    static float PitchOf(const AudioSource& source);
    double EarliestEndOf(const AudioSource& source, const AudioClip& clip) const;
    std::string NameOf(const AudioClip& clip) const;
    // Such as "enemy's vehicle"; empty for objects that belong to no fighter.
    std::string PartOf(const Object& object);
    // Describes a renderer's shaders, colours and textures. Skips the values of invisible overlays.
    static Shading ShadingOf(const Renderer& renderer, std::set<std::string>& textures);
    static bool IsIgnored(const std::string& name);  // such objects are not listed

    // Pooled effects may appear again at another place, so their movement isn't recorded.
    static bool IsPooled(const std::string& name);

    Scene Capture();
    static void AddPlaces(Scene& scene);
    // An object's place, turn and size within its owner. Leaves out default values.
    static std::string PoseText(const Object& object);
    static bool IsBadgeOffScreen(const NetworkPlayer& player);
    static std::string PlaceText(Vector3 at);  // in tens of units
    static std::string NameOfTarget(const Ref<Object>& host);
    // A fighter nearby, as in "@enemy"; "@camera" for objects of the first-person view; else empty.
    static std::string LocationOf(const Object& object);
    static bool IsFirstPerson(const Object& object);
    static std::string LocationOf(Vector3 at);
    static Ref<NetworkPlayer> NearestFighter(Vector3 at);
    // In the first-person view, the place relative to the camera, in units: `* 10` undoes PlaceText's division. Else
    // the place relative to a fighter nearby, in tens of units, or empty if there is none.
    static std::string OffsetOf(const Object& object);
    // Names widgets above a fighter after the fighter. The parts of a health bar share a name, such as "enemy's bar".
    static std::string NameOf(const Object& object);
    // Returns the fighter's badge that contains the object, or the badge's body, or null.
    static const Object* BadgeOf(const Object& object);
    static std::string NameWithFighter(const Object& object);
    // The fighters' names and icons on a widget, from left to right.
    static std::string NamesAndIcons(const Object& object);

    static void CollectObjects(Object& object, ObjectSet& all, bool skipsHidden);
    Event& AddEvent(const std::string& name);
    // True if the particles have random lifetimes, so that the duration varies.
    static bool HasRandomDuration(const Object& object);
    static float SizeOf(Vector3 scale) { return std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)}); }
    static float SizeOf(const Object& object) { return SizeOf(object.WorldScale()); }
    // Such as " ×2", rounded to a power of two; empty for the original size.
    static std::string SizeText(float scale);
    static Event& AddChangedValues(Event& event, const auto& oldShadings, const auto& newShadings);
    static std::string NewTextures(const Scene& before, const Scene& newScene, const std::string& part);
    void EndVisibleTimes();
    void AddDifferences(const Scene& before, const Scene& newScene);
    World& m_world;
    std::map<std::string, Movement> m_movements;
    ScreenChangeRecorder m_screen{m_world, [](const Object& object) { return NameWithFighter(object); }, &BadgeOf};
    std::map<const AudioClip*, std::string> m_bankNames;
    std::unordered_map<Ref<Object>, Flight> m_flights;
    std::unordered_map<Ref<Object>, VisibleTime> m_visibleTimes;
    Sounds m_playingSounds;
    std::set<std::string> m_firstSounds;
    Scene m_firstScene;
    std::unordered_map<Ref<Object>, std::string> m_partNames;
    ObjectSet m_fighterObjects;               // fighters with their equipment and vehicles
    ObjectSet m_knownObjects, m_lastObjects;  // known: active at the beginning; last: drawn at the previous Observe
    double m_begin = 0;
    std::map<std::string, Event> m_events;
};
