// Records what a player sees and hears of a fight. Call Begin, then Observe a few times per second and OnFrame each
// frame, and finally TakeEvents; it returns one event per line:
//
//     'EXPLOSION_CAR'@enemy at 0.2 s     a sound, where it is heard and when it begins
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
#include "core/text.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/equipment_figure.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/armor.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/rider/helm.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/projectile.h"
#include "game/battle/weapons/weapon.h"
#include "game/presentation/sound/audio_clip_manager.h"
#include "render/effects.h"
#include "render/render.h"
#include "tests/course/screen_change_recorder.h"
#include "ui/sprite.h"
#include "ui/testing.h"
#include "ui/widget.h"

class SceneRecorder {
    static const auto& All() { return GameManager::Instance().m_playerList; }

public:
    // "own", "mate", "mate2", "enemy", "enemy2" …, in the order of their slots.
    static std::string NameOf(const NetworkPlayer& player) {
        if (player.IsMy()) return "own";
        int earlierCount = 0;
        for (const Ref<NetworkPlayer>& who : All())
            earlierCount += !who->IsMy() && who->Team == player.Team && who->TeamSlot < player.TeamSlot;
        return (player.IsEnemy() ? "enemy" : "mate") + (earlierCount ? std::to_string(earlierCount + 1) : "");
    }
    explicit SceneRecorder(World& world) : m_world(world) {
        for (const auto& bank : AudioClipManager::Instance().soundInfos)
            for (const Ref<AudioClip>& clip : bank.sounds)
                if (clip) m_bankNames[&*clip] = bank.name;
        for (const Ref<NetworkPlayer>& who : All()) CollectObjects(*who->Host(), m_fighterObjects, false);
    }

    void Begin() {
        m_partNames.clear();
        m_firstScene = Capture();
        m_knownObjects.clear(), m_lastObjects.clear();
        for (const Ref<Object>& root : m_world.Roots()) CollectObjects(*root, m_knownObjects, true);
        OnFrame();
        m_firstSounds.clear();
        for (const auto& [source, sounds] : m_playingSounds)
            for (const auto& [name, end] : sounds) m_firstSounds.insert(name);
        m_screen.Begin();
        m_movements.clear(), m_flights.clear(), m_events.clear(), m_visibleTimes.clear();
        m_begin = m_world.clock.now;
    }
    // Returns what is seen and heard now.
    std::string Describe() {
        Begin();
        m_events.clear(), m_playingSounds.clear(), m_knownObjects.clear();
        OnFrame();
        const Scene scene = Capture();
        AddDifferences({}, scene);
        std::string text = TakeEvents(WITHOUT_TIMES);
        for (const auto& [part, place] : scene.places) text += LINE_START + part + " is at" + PlaceText(place.Middle());
        return text + DescribeFigures() + m_screen.VisibleWidgets();
    }
    void Observe() {
        m_screen.Observe();
        const Scene scene = Capture();
        AddDifferences(m_firstScene, scene);
        m_lastObjects.clear();
        for (const auto& [object, info] : scene.objects) m_lastObjects.insert(object);
        EndVisibleTimes();
        for (const auto& [object, visibleTime] : m_visibleTimes)
            if (object && scene.objects.contains(object)) {
                float& size = m_events[visibleTime.event].size;
                size = std::max(size, SizeOf(*object));
            }
        for (auto& [object, flight] : m_flights)
            if (object && scene.objects.contains(object)) flight.to = LocationOf(*object);
    }
    void OnFrame() {  // call it each frame, since some sounds are short
        m_screen.TrackMotion();
        for (const Ref<NetworkPlayer>& who : All())
            if (who && who->Vehicle) m_movements[NameOf(*who)].MoveTo(who->Vehicle->_position(), m_world.clock.now);
        const Sounds oldSounds = std::exchange(m_playingSounds, {});
        const double now = m_world.clock.now;
        for (const Ref<AudioSource>& source : m_world.All<AudioSource>(true))
            for (const AudioSource::PlayingSound& sound : source->PlayingSounds()) {
                if (!sound.clip || source->isMuted) continue;
                const std::string name = NameOf(*sound.clip);
                const auto oldEntry = oldSounds.find(source);
                const bool isNew = oldEntry == oldSounds.end() || !oldEntry->second.contains(name);
                if (isNew) {
                    const std::string location = source->is3D ? LocationOf(source->Host()->Position()) : "";
                    m_playingSounds[source][name] = {"'" + name + "'" + location, EarliestEndOf(*source, *sound.clip)};
                    Event& newEvent = AddEvent(m_playingSounds[source][name].event);
                    newEvent.volume = VolumeOf(*source), newEvent.pitch = PitchOf(*source);
                } else {
                    m_playingSounds[source][name] = oldEntry->second.at(name);
                }
                const auto event = m_events.find(m_playingSounds[source][name].event);
                if (event != m_events.end()) event->second.volume = std::max(event->second.volume, VolumeOf(*source));
            }
        for (const auto& [source, sounds] : oldSounds)
            for (const auto& [name, sound] : sounds)
                if (const auto newEntry = m_playingSounds.find(source);
                    now < sound.end && (newEntry == m_playingSounds.end() || !newEntry->second.contains(name)))
                    AddEvent(sound.event + " cut");
    }
    using WithTimes = Flag<struct WithTimesTag>;
    static constexpr WithTimes WITH_TIMES = true, WITHOUT_TIMES = false;
    std::string TakeEvents(WithTimes hasTimes = WITH_TIMES) {
        for (const auto& [object, flight] : std::exchange(m_flights, {}))
            if (!flight.from.empty() && !flight.to.empty() && flight.from != flight.to)
                AddEvent(flight.name + " " + flight.from + ">" + flight.to).begin = -1;
        m_visibleTimes.clear();  // these objects are still visible, so their durations aren't known
        std::string text;
        for (const auto& [name, event] : std::exchange(m_events, {}))
            text += LINE_START + name + event.Details(hasTimes);
        return text;
    }
    std::string ScreenChanges() const {
        std::string text = m_screen.Changes();
        for (const auto& [who, movement] : m_movements)
            if (const std::string how = movement.DrivingStyle(); !how.empty()) text += LINE_START + who + how;
        return text;
    }
    // Groups the events by their begin, rounded to seconds.
    std::string EventsBySecond() const {
        std::map<double, std::set<std::string>> eventsBySecond;
        for (const auto& [name, event] : m_events)
            if (event.begin >= 0) eventsBySecond[std::round(event.begin)].insert(name + event.Details(WITHOUT_TIMES));
        std::string text;
        for (const auto& [seconds, group] : eventsBySecond) {
            text += Format("{0}{1:n0} s", text.empty() ? "" : "\n", seconds);
            for (const std::string& event : group) text += LINE_START + event;
        }
        return text;
    }
    // Returns what still differs from the beginning.
    std::string RemainingChanges() {
        OnFrame();
        m_events.clear(), m_lastObjects.clear();
        for (const auto& [source, sounds] : m_playingSounds)
            for (const auto& [name, sound] : sounds)
                if (!m_firstSounds.contains(name)) AddEvent("'" + name + "' goes on");
        Scene scene = Capture();
        for (auto& [who, state] : scene.states)  // ignores changes of all states that aren't named here
            if (!std::set<std::string>{"die", "run", "stun", "pull", "defencing"}.contains(state) && who != "camera" &&
                who != "own drives" && who != "follows" && who != "looks at" && !state.starts_with("in "))
                state = m_firstScene.states[who];
        AddDifferences(m_firstScene, scene);
        for (const auto& [part, place] : scene.places)
            if (const auto oldPlace = m_firstScene.places.find(part);
                oldPlace != m_firstScene.places.end() &&
                distance(oldPlace->second.Middle(), place.Middle()) > MIN_MOVE_DISTANCE)
                AddEvent(part + " is elsewhere");
        return TakeEvents(WITHOUT_TIMES);
    }

    // The equipment of the figures on screens. Events don't contain it, because the models may load at any time.
    std::string DescribeFigures() const {
        std::set<std::string> lines;
        for (const Ref<EquipmentFigure>& figure : m_world.All<EquipmentFigure>())
            for (const Ref<Renderer>& renderer : figure->Host()->AllBelow<Renderer>()) {
                const Object& object = *renderer->Host();
                const Ref<Weapon> weapon = object.Above<Weapon>();
                const Object* const item = weapon ? &*weapon->Host() : nullptr;
                if (renderer->IsEnabled() && !object.Get<ParticleSystem>() && !IsIgnored(object.name))
                    lines.insert(
                        "the figure has " + object.name +
                        (item && item->ParentPointer() ? " in " + item->ParentPointer()->name + PoseText(*item) : ""));
            }
        std::string text;
        for (const std::string& line : lines) text += LINE_START + line;
        return text;
    }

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
            if (hasTimes && begin >= 0) text += Format(" at {0:0.0} s", begin);
            if (hasTimes && seconds > 0) text += Format(" {0:0.0} s", seconds);
            return text;
        }
    };
    struct Sound {
        std::string event;
        double end = 0;  // if the sound stops before this time, it was cut off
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
    static constexpr float MIN_MOVE_DISTANCE = 8;
    struct Movement {  // a fighter's movement
        Vector3 lastPlace{0}, velocity{0}, maxVelocity{0};
        double begin = 0, end = 0;
        int turns = 0;  // reversals of direction

        void MoveTo(const Vector3& place, double now) {
            if (end > 0 && now > end) {
                const Vector3 newVelocity = (place - lastPlace) / float(now - end);
                if (length(newVelocity) > length(maxVelocity)) maxVelocity = newVelocity;
                turns += length(newVelocity) > 1 && dot(newVelocity, velocity) < 0;
                velocity = newVelocity;
            } else {
                begin = now;
            }
            lastPlace = place, end = now;
        }
        static std::string Name(const Vector3& velocity) {
            if (std::abs(velocity.x) > std::abs(velocity.z)) return velocity.x > 0 ? "right" : "left";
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

    static float VolumeOf(const AudioSource& source) {
        return source.volume * (source.group ? source.group->FiniteLevels().volume : 1);
    }
    static float PitchOf(const AudioSource& source) {
        return source.pitch * (source.group ? source.group->FiniteLevels().pitch : 1);
    }
    double EarliestEndOf(const AudioSource& source, const AudioClip& clip) const {
        if (source.isLooping) return std::numeric_limits<double>::max();
        if (m_bankNames.contains(&clip)) return m_world.clock.now;  // never "cut", as a bank's clips differ in length
        return m_world.clock.now + clip.Length() * 0.6;
    }
    std::string NameOf(const AudioClip& clip) const {
        const auto bank = m_bankNames.find(&clip);
        return bank == m_bankNames.end() ? clip.name : bank->second;
    }
    // Such as "enemy's vehicle"; empty for objects that belong to no fighter.
    std::string PartOf(const Object& object) {
        std::string part;
        for (const Object* at = &object; at; at = at->ParentPointer())
            for (const Ref<NetworkPlayer>& who : All()) {
                if (!who) continue;
                const auto isOnObject = [&](const auto& component) { return component && &*component->Host() == at; };
                if (part.empty()) {
                    if (std::ranges::any_of(who->m_weaponList, isOnObject))
                        part = "weapon";
                    else if (isOnObject(who->m_equipHelmet))
                        part = "helmet";
                    else if (isOnObject(who->m_equipArmor))
                        part = "armour";
                    else if (isOnObject(who->Character))
                        part = "rider";
                    else if (isOnObject(who->Vehicle))
                        part = "vehicle";
                }
                if (isOnObject(who)) return NameOf(*who) + "'s " + part;
            }
        return "";
    }
    // Describes a renderer's shaders, colours and textures. Skips the values of invisible overlays.
    static Shading ShadingOf(const Renderer& renderer, std::set<std::string>& textures) {
        Shading shading;
        const auto addValues = [&](const ShaderValues* values) {
            if (!values) return;
            const ShaderValues::Entry* cutoff = values->Find("_Cutoff");
            if (cutoff && cutoff->value.x >= 1) return;
            for (const ShaderValues::Entry& entry : values->entries) {
                if (entry.name == "_Alpha") continue;  // not recorded, since players in front of the camera fade
                shading.text += entry.name;
                if (entry.hasValue) {
                    shading.values[entry.name] = entry.value;
                    for (int i = 0; i < 4; ++i) shading.text += Format(" {0:0.0}", entry.value[i]);
                }
                if (!entry.hasTexture || !entry.texture) continue;
                shading.text += entry.texture->name;
                textures.insert(entry.texture->name.substr(entry.texture->name.rfind('/') + 1));
            }
        };
        for (const Ref<Material>& material : renderer.materials) {
            if (!material) continue;
            shading.text += material->shader + " ";
            textures.insert(material->shader);
            addValues(&material->values);
        }
        addValues(renderer.FindOverrides(-1));
        return shading;
    }
    static bool IsIgnored(const std::string& name) {  // such objects are not listed
        const std::string lower = Lower(name);
        return lower.find("dust") != std::string::npos || lower.find("shadow") != std::string::npos || lower == "spray";
    }

    // Pooled effects may appear again at another place, so their movement isn't recorded.
    static bool IsPooled(const std::string& name) {
        return name.starts_with("Effect") || name.find("(pool)") != std::string::npos;
    }

    Scene Capture() {
        Scene scene;
        const auto addObject = [&](Object& object) {
            for (Object *at = &object, *owner; at && !scene.objects.contains(at); at = owner) {
                owner = m_fighterObjects.contains(at) ||
                                (at->ParentPointer() && m_fighterObjects.contains(at->ParentPointer()))
                            ? nullptr
                            : at->ParentPointer();
                scene.objects[at] = {at, NameOf(*at), owner};
            }
            scene.objects[&object].isDrawn = true;
        };
        for (const Ref<Renderer>& renderer : m_world.All<Renderer>()) {
            if (!renderer->IsEnabled() || renderer->Host()->Get<ParticleSystem>()) continue;
            if (renderer->Host()->Above<EquipmentFigure>()) continue;  // skipped, since figures may load at any time
            if (const Ref<Projectile> shot = renderer->Host()->Above<Projectile>()) {  // also if it sticks in something
                if (const std::string part = PartOf(*shot->Host()); part.empty())
                    addObject(*shot->Host());
                else
                    scene.links[shot->Host()] =
                        NameOf(*shot->Host()) + " in " + std::string(Trim(part)) +
                        PlaceText(shot->Host()->LocalPosition() * (shot->Host()->ParentPointer()
                                                                       ? shot->Host()->ParentPointer()->WorldScale()
                                                                       : Vector3(1)));
                continue;
            }
            // Keeps the first result of PartOf, since dead riders leave their seats.
            std::string part = m_partNames.try_emplace(renderer->Host(), PartOf(*renderer->Host())).first->second;
            if (part.empty()) {
                addObject(*renderer->Host());
                if (!IsFirstPerson(*renderer->Host())) continue;
                part = "hands";
            }
            scene.parts[part][renderer->Host()] = ShadingOf(*renderer, scene.textures[part]);
        }
        AddPlaces(scene);
        for (const Ref<LineRenderer>& line : m_world.All<LineRenderer>()) {
            if (!line->IsEnabled() || !line->isWorldSpace || line->points.empty()) continue;
            const std::string from = LocationOf(line->points.front()), to = LocationOf(line->points.back());
            if (!from.empty() && !to.empty() && from != to) scene.links[line->Host()] = line->Host()->name + from + to;
        }
        for (const Ref<ParticleSystem>& particles : m_world.All<ParticleSystem>())
            if (particles->IsPlaying()) addObject(*particles->Host());
        for (const Ref<Widget>& widget : m_world.All<Widget>())
            if (widget->DrawnAlpha() > 0 && IsOnScreen(*widget)) addObject(*widget->Host());
        for (const Ref<NetworkPlayer>& who : All()) {
            std::string clip = who->Character->LastAnim();
            std::erase_if(clip, [](char c) { return std::isdigit(c); });
            scene.states[NameOf(*who)] = std::string(Trim(clip));
            const float aimZ = who->Character->AimDirection().z * (who->IsEnemy() ? -1.f : 1.f);
            for (const Ref<Weapon>& weapon : who->m_weaponList)
                if (weapon && weapon->Host()->IsActive() && weapon->Host()->ParentPointer())
                    scene.states[NameOf(*who) + "'s " + NameOf(*weapon->Host())] =
                        "in " + weapon->Host()->ParentPointer()->name + PoseText(*weapon->Host());
            if (IsBadgeOffScreen(*who)) scene.states[NameOf(*who) + "'s badge"] = "off the screen";
            scene.states[NameOf(*who) + " looks"] = aimZ > 0.5f ? "ahead" : aimZ < -0.5f ? "back" : "aside";
        }
        if (const Ref<NetworkPlayer> ownPlayer = GameManager::Instance().Player; ownPlayer && ownPlayer->Vehicle)
            if (const char* level = LEVEL_NAMES[ownPlayer->Vehicle->IMoveLevel()]; *level)
                scene.states["own drives"] = level;
        const CameraManager& camera = CameraManager::Instance();
        if (const Ref<Weapon> heldWeapon = GameManager::Instance().m_weapon;
            heldWeapon && heldWeapon->Host()->IsActive())
            scene.states["hands"] =
                heldWeapon->Host()->name +
                (heldWeapon->Host()->ParentPointer() ? " in " + heldWeapon->Host()->ParentPointer()->name : "");
        scene.states["camera"] = Format("{0:n0}0°", camera.Cam()->fieldOfView / 10);
        scene.states["follows"] = NameOfTarget(camera.followObject->Target);
        scene.states["looks at"] = NameOfTarget(camera.m_lookAtTarget->target);
        return scene;
    }
    static void AddPlaces(Scene& scene) {
        if (const auto hands = scene.parts.find("hands"); hands != scene.parts.end())
            for (const auto& [object, shading] : hands->second) {
                PlaceSum& place = scene.places["hands"];
                place.sum += CameraManager::Instance().CamTrans()->ToLocal(object->Position()), ++place.count;
            }
        for (const Ref<NetworkPlayer>& who : All()) {
            if (!who || !who->Vehicle) continue;
            const Object& vehicle = *who->Vehicle->Host();
            for (const char* part : {"'s weapon", "'s helmet", "'s armour", "'s rider", "'s vehicle"}) {
                const auto drawnPart = scene.parts.find(NameOf(*who) + part);
                if (drawnPart == scene.parts.end()) continue;
                PlaceSum& place = scene.places[drawnPart->first];
                for (const auto& [object, shading] : drawnPart->second)
                    place.sum += object->Position() - vehicle.Position(), ++place.count;
            }
        }
    }
    // An object's place, turn and size within its owner. Leaves out default values.
    static std::string PoseText(const Object& object) {
        const Vector3 at = glm::round(object.LocalPosition());
        const float halfTurn = std::acos(std::min(std::abs(object.LocalRotation().w), 1.f));
        const int turn = int(std::lround(glm::degrees(halfTurn * 2) / 15)) * 15;
        return (at == Vector3(0) ? "" : Format(" ({0:0} {1:0} {2:0})", at.x, at.y, at.z)) +
               (turn ? Format(" turned by {0}°", turn) : "") + SizeText(SizeOf(object.LocalScale()));
    }
    static bool IsBadgeOffScreen(const NetworkPlayer& player) {
        const Ref<UIIngameProfile> badge = player.UiProfile();
        const float halfWidth = float(Screen::Width()) / float(Screen::Height());
        return badge && badge->Host()->IsActive() && badge->Target() &&
               (std::abs(badge->_position().x) > halfWidth || std::abs(badge->_position().y) > 1);
    }
    static std::string PlaceText(Vector3 at) {  // in tens of units
        return Format(" ({0:0.0} {1:0.0} {2:0.0})", at.x / 10, at.y / 10, at.z / 10);
    }
    static std::string NameOfTarget(const Ref<Object>& host) {
        for (const Ref<NetworkPlayer>& who : All())
            if (who && host == Ref<Object>(who->Host())) return NameOf(*who);
        return host ? host->name : "nobody";
    }
    // A fighter nearby, as in "@enemy"; "@camera" for objects of the first-person view; else empty.
    static std::string LocationOf(const Object& object) {
        return IsFirstPerson(object) ? "@camera" : LocationOf(object.Position());
    }
    static bool IsFirstPerson(const Object& object) {
        const Object* at = &object;
        while (at && at != &*CameraManager::Instance().CamTrans()) at = at->ParentPointer();
        return at != nullptr;
    }
    static std::string LocationOf(Vector3 at) {
        const Ref<NetworkPlayer> who = NearestFighter(at);
        return who ? "@" + NameOf(*who) : "";
    }
    static Ref<NetworkPlayer> NearestFighter(Vector3 at) {
        Ref<NetworkPlayer> nearest;
        float minDistance = 70;
        for (const Ref<NetworkPlayer>& who : All()) {
            const Vector3 offset = who->_position() - at;
            const float groundDistance = std::hypot(offset.x, offset.z);
            if (groundDistance < minDistance) minDistance = groundDistance, nearest = who;
        }
        return nearest;
    }
    // In the first-person view, the place relative to the camera, in units: `* 10` undoes PlaceText's division. Else
    // the place relative to a fighter nearby, in tens of units, or empty if there is none.
    static std::string OffsetOf(const Object& object) {
        const Vector3 at = object.Position();
        if (IsFirstPerson(object)) return PlaceText(CameraManager::Instance().CamTrans()->ToLocal(at) * 10.f);
        const Ref<NetworkPlayer> who = NearestFighter(at);
        return who ? PlaceText(at - who->_position()) : "";
    }
    // Names widgets above a fighter after the fighter. The parts of a health bar share a name, such as "enemy's bar".
    static std::string NameOf(const Object& object) {
        static const std::set<std::string_view> barParts{"back", "front", "m_hpBar", "m_hpDamagedBar", "m_hpText"};
        for (const Object* at = &object; at; at = at->ParentPointer())
            for (const Ref<NetworkPlayer>& who : All())
                if (who && who->UiProfile() && at == &*who->UiProfile()->Host())
                    return NameOf(*who) + "'s " + (barParts.contains(object.name) ? "bar" : object.name);
        std::string name = object.name;
        if (IsFirstPerson(object)) return name;  // with its number, which distinguishes screen effects
        while (!name.empty() && std::isdigit(name.back())) name.pop_back();  // equal objects share a name
        return name;
    }
    // Returns the fighter's badge that contains the object, or null.
    static const Object* BadgeOf(const Object& object) {
        for (const Object* at = &object; at; at = at->ParentPointer())
            for (const Ref<NetworkPlayer>& who : All())
                if (who && who->UiProfile() && at == &*who->UiProfile()->Host()) return at;
        return nullptr;
    }
    static std::string NameWithFighter(const Object& object) {
        const std::string name = NameOf(object);
        for (const Object* at = &object; at; at = at->ParentPointer())
            for (const Ref<NetworkPlayer>& who : All())
                if (who && at == &*who->Host()) return NameOf(*who) + "'s " + name;
        return name;
    }
    // The fighters' names and icons on a widget, from left to right.
    static std::string NamesAndIcons(const Object& object) {
        std::map<float, std::string> namesByX;
        for (const Ref<Label>& label : const_cast<Object&>(object).AllBelow<Label>(false))
            for (const Ref<NetworkPlayer>& who : All())
                if (!who->Name.empty() && label->text.find(who->Name) != std::string::npos)
                    namesByX[label->Corners()[0].x] = NameOf(*who);
        for (const Ref<Sprite>& sprite : const_cast<Object&>(object).AllBelow<Sprite>(false)) {
            const std::string icon = Read(Ref<Object>(sprite->Host()));
            if (sprite->DrawnAlpha() > 0 && icon.find("con") != std::string::npos)
                namesByX[sprite->Corners()[0].x] = icon;
        }
        std::string text;
        for (const auto& [x, name] : namesByX) text += (text.empty() ? "(" : ">") + name;
        return text.empty() ? "" : text + ")";
    }

    static void CollectObjects(Object& object, ObjectSet& all, bool skipsHidden) {
        if (skipsHidden && !object.IsActiveSelf()) return;
        all.insert(&object);
        for (int i = 0; i < int(object.Count()); ++i) CollectObjects(*object.Child(i), all, skipsHidden);
    }
    Event& AddEvent(const std::string& name) {
        return m_events.try_emplace(name, Event{.begin = m_world.clock.now - m_begin}).first->second;
    }
    // True if the particles have random lifetimes, so that the duration varies.
    static bool HasRandomDuration(const Object& object) {
        return std::ranges::any_of(const_cast<Object&>(object).AllBelow<ParticleSystem>(), [](const auto& particles) {
            const Range& lifetime = particles->lifetime;
            return (lifetime.to - lifetime.from) * particles->lifetimeFactor > 0.1f;
        });
    }
    static float SizeOf(Vector3 scale) { return std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)}); }
    static float SizeOf(const Object& object) { return SizeOf(object.WorldScale()); }
    // Such as " ×2", rounded to a power of two; empty for the original size.
    static std::string SizeText(float scale) {
        const float exponent = scale > 0 ? std::round(std::log2(scale)) : 0;
        return exponent > 0   ? Format(" ×{0:n0}", std::exp2(exponent))
               : exponent < 0 ? Format(" ×1/{0:n0}", std::exp2(-exponent))
                              : "";
    }
    static Event& AddChangedValues(Event& event, const auto& oldShadings, const auto& newShadings) {
        for (const auto& [object, shading] : newShadings) {
            const auto oldShading = oldShadings.find(object);
            if (oldShading == oldShadings.end()) continue;
            for (const auto& [name, value] : shading.values) {
                const auto first = oldShading->second.values.find(name);
                const Vector4 from = first == oldShading->second.values.end() ? Vector4(0) : first->second;
                if (distance(value, from) < 0.2f) continue;
                Vector4& largestValue = event.values.try_emplace(name, value).first->second;
                if (distance(value, from) > distance(largestValue, from)) largestValue = value;
            }
        }
        return event;
    }
    static std::string NewTextures(const Scene& before, const Scene& newScene, const std::string& part) {
        const auto oldNames = before.textures.find(part), newNames = newScene.textures.find(part);
        std::string names;
        if (newNames != newScene.textures.end())
            for (const std::string& name : newNames->second)
                if (oldNames == before.textures.end() || !oldNames->second.contains(name))
                    names += (names.empty() ? " (" : ", ") + name;
        return names.empty() ? "" : names + ")";
    }
    void EndVisibleTimes() {
        std::erase_if(m_visibleTimes, [&](const auto& entry) {
            const auto& [object, visibleTime] = entry;
            if (m_lastObjects.contains(object)) return false;
            double& longestTime = m_events[visibleTime.event].seconds;
            if (!visibleTime.hasRandomEnd) longestTime = std::max(longestTime, m_world.clock.now - visibleTime.begin);
            return true;
        });
    }
    void AddDifferences(const Scene& before, const Scene& newScene) {
        // Objects that have been created or activated are listed without their child objects.
        for (const auto& [object, info] : newScene.objects) {
            if (before.objects.contains(object) || m_lastObjects.contains(object) || IsIgnored(info.name)) continue;
            if (m_knownObjects.contains(object) && !info.isDrawn) continue;
            const bool isWidget = info.object->Get<Widget>() || !info.object->AllBelow<Widget>(true).empty();
            const bool isPartOfNewObject = info.owner && !m_knownObjects.contains(info.owner);
            if (isPartOfNewObject && !(isWidget && m_lastObjects.contains(info.owner)))
                continue;  // skips parts of new objects, except widgets that were added later
            const std::string eventName = "+" + info.name + (isWidget ? NamesAndIcons(*object) : LocationOf(*object));
            Event& event = AddEvent(eventName);
            if (!isWidget) event.size = SizeOf(*object);
            const bool isNewEvent = event.begin == m_world.clock.now - m_begin;
            if (const std::string place = OffsetOf(*object);
                !isWidget && isNewEvent && !object->Get<Projectile>() && (event.place.empty() || place < event.place))
                event.place = place;
            m_visibleTimes[object] = {eventName, m_world.clock.now, HasRandomDuration(*object)};
            if (!isWidget && !IsPooled(info.name))
                m_flights.try_emplace(object, Flight{info.name, LocationOf(*object), LocationOf(*object)});
        }
        for (const auto& [object, info] : before.objects) {
            if (!info.isDrawn || newScene.objects.contains(object)) continue;
            const ObjectInfo* outermost = &info;
            for (auto at = before.objects.find(object); at != before.objects.end();
                 at = before.objects.find(at->second.owner))
                if (!at->first || !at->first->IsActiveSelf()) outermost = &at->second;
            if (!IsIgnored(outermost->name)) AddEvent("-" + outermost->name);
        }
        std::set<std::string> parts;
        for (const auto* scene : {&before, &newScene})
            for (const auto& [part, drawn] : scene->parts) parts.insert(part);
        for (const std::string& part : parts) {
            const auto oldPart = before.parts.find(part), newPart = newScene.parts.find(part);
            if (oldPart == before.parts.end())
                AddEvent("+" + part);
            else if (newPart == newScene.parts.end())
                AddEvent("-" + part);
            else if (oldPart->second != newPart->second)
                AddChangedValues(AddEvent("~" + part), oldPart->second, newPart->second).textures =
                    NewTextures(before, newScene, part);
        }
        for (const auto& [object, link] : newScene.links)
            if (const auto oldLink = before.links.find(object);
                oldLink == before.links.end() || oldLink->second != link)
                AddEvent("=" + link);
        for (const auto& [who, state] : newScene.states)
            if (const auto oldState = before.states.find(who);
                oldState == before.states.end() || oldState->second != state)
                AddEvent(who + ":" + state);
    }
    // Names of VehicleObject::eLevel; those without a name aren't recorded.
    static constexpr const char* LEVEL_NAMES[] = {"",          "",
                                                  "",          "while aiming",
                                                  "not",       "to a place",
                                                  "in a rush", "out of the way",
                                                  "on a rope", "knocked back",
                                                  "a tanker",  "by network"};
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
