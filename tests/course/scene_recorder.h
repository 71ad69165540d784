// Records what a player sees and hears of a fight. Call Begin, then Look a few times per second and Listen each frame,
// and finally TakeEvents, which returns one event per line:
//
//     'EXPLOSION_CAR'            a sound
//     +StunStar@enemy ×2 1.5 s   appeared near the enemy in twice its size, and disappeared after 1.5 seconds
//     -enemy's vehicle           disappeared
//     ~enemy's rider (Soot)      changed its look, here by this texture
//     =Arrow in enemy's rider    is attached
//     enemy:run                  a state, such as the rider's clip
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
#include "tests/course/readings.h"
#include "ui/sprite.h"
#include "ui/testing.h"
#include "ui/widget.h"

class SceneRecorder {
    static const auto& All() { return GameManager::Instance().m_playerList; }

public:
    // "own", "mate", "mate2", "enemy", "enemy2" …, in the order of their slots.
    static std::string NameOf(const NetworkPlayer& player) {
        if (player.IsMy()) return "own";
        int lowerSlots = 0;
        for (const Ref<NetworkPlayer>& who : All())
            lowerSlots += !who->IsMy() && who->Team == player.Team && who->TeamSlot < player.TeamSlot;
        return (player.IsEnemy() ? "enemy" : "mate") + (lowerSlots ? std::to_string(lowerSlots + 1) : "");
    }
    explicit SceneRecorder(World& world) : m_world(world) {
        for (const auto& bank : AudioClipManager::Instance().soundInfos)
            for (const Ref<AudioClip>& clip : bank.sounds)
                if (clip) m_banks[&*clip] = bank.name;
        for (const Ref<NetworkPlayer>& who : All()) Collect(*who->Host(), m_bodies, false);
    }

    void Begin() {
        m_partNames.clear();
        m_firstScene = Capture();
        m_activeAtBegin.clear(), m_lastDrawn.clear();
        for (const Ref<Object>& root : m_world.Roots()) Collect(*root, m_activeAtBegin, true);
        Listen();
        m_soundsAtBegin.clear();
        for (const auto& [source, sounds] : m_playingSounds)
            for (const auto& [name, end] : sounds) m_soundsAtBegin.insert(name);
        m_readings.Begin();
        m_drives.clear(), m_flights.clear();
        m_events.clear(), m_timeline.clear();
        m_stays.clear(), m_seconds.clear(), m_sizes.clear();
        m_begin = m_world.clock.now;
    }
    void Look() {
        m_readings.ReadWidgets();
        const Scene scene = Capture();
        Compare(m_firstScene, scene);
        m_lastDrawn.clear();
        for (const auto& [object, thing] : scene.things) m_lastDrawn.insert(object);
        EndStays();
        for (auto& [object, size] : m_sizes)
            if (object && scene.things.contains(object)) size.largest = std::max(size.largest, SizeOf(*object));
        for (auto& [object, flight] : m_flights)
            if (object && scene.things.contains(object)) flight.to = PlaceOf(*object);
    }
    void Listen() {  // call it each frame, since some sounds are short
        m_readings.ReadClips();
        for (const Ref<NetworkPlayer>& who : All())
            if (who && who->Vehicle) m_drives[NameOf(*who)].MoveTo(who->Vehicle->_position(), m_world.clock.now);
        const Sounds oldSounds = std::exchange(m_playingSounds, {});
        const double now = m_world.clock.now;
        for (const Ref<AudioSource>& source : m_world.All<AudioSource>(true))
            for (const AudioSource::Playing& sound : source->PlayingSounds()) {
                if (!sound.clip || source->isMuted) continue;
                const std::string name = NameOf(*sound.clip);
                const auto oldSound = oldSounds.find(source);
                const bool isNew = oldSound == oldSounds.end() || !oldSound->second.contains(name);
                if (isNew) AddEvent("'" + name + "'");
                const bool isRandom = m_banks.contains(&*sound.clip);  // a sound bank has clips of different lengths
                m_playingSounds[source][name] = !isNew     ? oldSound->second.at(name)
                                                : isRandom ? now
                                                           : now + sound.clip->Length() * 0.6;
            }
        for (const auto& [source, sounds] : oldSounds)
            for (const auto& [name, end] : sounds)
                if (const auto newSound = m_playingSounds.find(source);
                    now < end && (newSound == m_playingSounds.end() || !newSound->second.contains(name)))
                    AddEvent("'" + name + "' cut");
    }
    std::string TakeEvents() {
        for (const auto& [object, flight] : std::exchange(m_flights, {}))
            if (!flight.from.empty() && !flight.to.empty() && flight.from != flight.to)
                m_events.insert(flight.name + " " + flight.from + ">" + flight.to);
        // Objects that are still visible have no duration yet.
        for (const auto& [object, stay] : std::exchange(m_stays, {})) m_seconds.erase(stay.event);
        std::map<std::string, float> sizes;
        for (const auto& [object, size] : std::exchange(m_sizes, {}))
            sizes[size.event] = std::max(sizes[size.event], size.largest);
        std::string text;
        for (const std::string& event : std::exchange(m_events, {})) {
            text += NEXT_EVENT + event;
            if (const auto size = sizes.find(event); size != sizes.end()) text += SizeText(size->second);
            if (const auto duration = m_seconds.find(event); duration != m_seconds.end())
                text += Format(" {0:0.0} s", duration->second);
        }
        m_seconds.clear();
        return text;
    }
    std::string ScreenChanges() const {
        std::string text = m_readings.Changes();
        for (const auto& [who, drive] : m_drives)
            if (const std::string movement = drive.Describe(); !movement.empty()) text += NEXT_EVENT + who + movement;
        return text;
    }
    // Returns the events by the second in which they happened.
    std::string EventsBySecond() const {
        std::map<double, std::set<std::string>> groups;
        for (const auto& [seconds, event] : m_timeline) groups[std::round(seconds)].insert(event);
        std::string text;
        for (const auto& [seconds, group] : groups) {
            text += Format("{0}{1:n0} s", text.empty() ? "" : "\n", seconds);
            for (const std::string& event : group) text += NEXT_EVENT + event;
        }
        return text;
    }
    // Returns what still differs from the beginning.
    std::string RemainingChanges() {
        Listen();
        m_events.clear(), m_lastDrawn.clear();
        for (const auto& [source, sounds] : m_playingSounds)
            for (const auto& [name, end] : sounds)
                if (!m_soundsAtBegin.contains(name)) AddEvent("'" + name + "' goes on");
        Scene scene = Capture();
        for (auto& [who, state] : scene.states)  // ignores states such as aiming
            if (!std::set<std::string>{"die", "run", "stun", "pull", "defencing"}.contains(state) && who != "camera" &&
                who != "own drives" && who != "follows" && who != "looks at")
                state = m_firstScene.states[who];
        Compare(m_firstScene, scene);
        return TakeEvents();
    }

private:
    // References instead of pointers: a new object may have the address of a destroyed one.
    using ObjectSet = std::unordered_set<Ref<Object>>;
    struct SceneObject {
        Ref<Object> object;
        std::string name;
        Ref<Object> parent;
        bool isDrawn = false;  // if false, only objects below it are drawn
    };
    struct Flight {  // start and end of an object's flight
        std::string name, from, to;
    };
    struct Stay {  // since when an object has been visible
        std::string event;
        double begin = 0;
    };
    struct Size {  // the largest size of an object that has appeared
        std::string event;
        float largest = 0;
    };
    struct Drive {  // a fighter's movement
        Vector3 lastPlace{0}, lastStep{0}, fastestStep{0};
        double begin = 0, end = 0;
        int turns = 0;  // reversals of direction

        void MoveTo(const Vector3& place, double now) {
            if (end > 0 && now > end) {
                const Vector3 step = (place - lastPlace) / float(now - end);
                if (length(step) > length(fastestStep)) fastestStep = step;
                turns += length(step) > 1 && dot(step, lastStep) < 0;
                lastStep = step;
            } else {
                begin = now;
            }
            lastPlace = place, end = now;
        }
        static std::string DirectionOf(const Vector3& step) {
            if (std::abs(step.x) > std::abs(step.z)) return step.x > 0 ? "right" : "left";
            return step.z > 0 ? "ahead" : "back";
        }
        std::string Describe() const {  // empty for normal driving
            constexpr float RACING_SPEED = 150, JUMPING_SPEED = 1500, MAX_TURNS = 4;
            if (float(turns) > MAX_TURNS * float(end - begin)) return " wavers";
            const float speed = length(fastestStep);
            return speed > JUMPING_SPEED ? " jumps" : speed > RACING_SPEED ? " races " + DirectionOf(fastestStep) : "";
        }
    };
    using Sounds = std::unordered_map<Ref<AudioSource>, std::map<std::string, double>>;  // names, and when they may end
    struct Scene {
        std::unordered_map<Ref<Object>, SceneObject> things;  // objects that belong to no fighter
        std::map<std::string, std::unordered_map<Ref<Object>, std::string>>
            parts;                                              // "enemy's vehicle" -> the looks of its renderers
        std::map<std::string, std::set<std::string>> textures;  // "enemy's vehicle" -> names of its textures
        std::map<std::string, std::string> states;              // such as the riders' clips and the camera's angle
        std::unordered_map<Ref<Object>, std::string> ties;      // such as "Arrow in enemy's rider"
    };

    std::string NameOf(const AudioClip& clip) const {
        const auto bank = m_banks.find(&clip);
        return bank == m_banks.end() ? clip.name : bank->second;
    }
    // "enemy's vehicle"; empty for objects that belong to no fighter.
    std::string PartOf(const Object& object) {
        std::string part;
        for (const Object* at = &object; at; at = at->Owner())
            for (const Ref<NetworkPlayer>& who : All()) {
                if (!who) continue;
                const auto isAt = [&](const auto& component) { return component && &*component->Host() == at; };
                if (part.empty()) {
                    if (std::ranges::any_of(who->m_weaponList, isAt))
                        part = "weapon";
                    else if (isAt(who->m_equipHelmet))
                        part = "helmet";
                    else if (isAt(who->m_equipArmor))
                        part = "armour";
                    else if (isAt(who->Character))
                        part = "rider";
                    else if (isAt(who->Vehicle))
                        part = "vehicle";
                }
                if (isAt(who)) return NameOf(*who) + "'s " + part;
            }
        return "";
    }
    // Returns the renderer's shaders, colours and textures as text, without invisible overlays.
    static std::string LookOf(const Renderer& renderer, std::set<std::string>& textures) {
        std::string look;
        const auto add = [&](const ShaderValues* values) {
            if (!values) return;
            const ShaderValues::Entry* cutoff = values->Find("_Cutoff");
            if (cutoff && cutoff->value.x >= 1) return;
            for (const ShaderValues::Entry& entry : values->entries) {
                if (entry.name == "_Alpha") continue;  // players in front of the camera fade
                look += entry.name;
                if (entry.hasValue)
                    for (int i = 0; i < 4; ++i) look += Format(" {0:0.0}", entry.value[i]);
                if (!entry.hasTexture || !entry.texture) continue;
                look += entry.texture->name;
                textures.insert(entry.texture->name.substr(entry.texture->name.rfind('/') + 1));
            }
        };
        for (const Ref<Material>& material : renderer.materials)
            if (material) look += material->shader + " ", add(&material->values);
        add(renderer.FindOverrides(-1));
        return look;
    }
    static bool IsNoise(const std::string& name) {  // such objects are ignored, since they depend on the ground
        const std::string text = Lower(name);
        return text.find("dust") != std::string::npos || text.find("shadow") != std::string::npos || text == "spray";
    }

    // Pooled effects may appear again at another place, so their movement isn't recorded.
    static bool IsPooled(const std::string& name) {
        return name.starts_with("Effect") || name.find("(pool)") != std::string::npos;
    }

    Scene Capture() {
        Scene scene;
        const auto add = [&](Object& object) {
            for (Object *at = &object, *above; at && !scene.things.contains(at); at = above) {
                above =
                    m_bodies.contains(at) || (at->Owner() && m_bodies.contains(at->Owner())) ? nullptr : at->Owner();
                scene.things[at] = {at, NameOf(*at), above};
            }
            scene.things[&object].isDrawn = true;
        };
        for (const Ref<Renderer>& renderer : m_world.All<Renderer>()) {
            if (!renderer->IsEnabled() || renderer->Host()->Get<ParticleSystem>()) continue;
            if (renderer->Host()->Above<EquipmentFigure>()) continue;  // the figure's model may load at any time
            if (const Ref<Projectile> shot = renderer->Host()->Above<Projectile>()) {  // flying or stuck in a fighter
                if (const std::string part = PartOf(*shot->Host()); part.empty())
                    add(*shot->Host());
                else
                    scene.ties[shot->Host()] = NameOf(*shot->Host()) + " in " + std::string(Trim(part));
                continue;
            }
            // Keeps the first result of PartOf, since dead riders leave their seats.
            const std::string part = m_partNames.try_emplace(renderer->Host(), PartOf(*renderer->Host())).first->second;
            if (part.empty())
                add(*renderer->Host());
            else
                scene.parts[part][renderer->Host()] = LookOf(*renderer, scene.textures[part]);
        }
        for (const Ref<LineRenderer>& line : m_world.All<LineRenderer>()) {
            if (!line->IsEnabled() || !line->isWorldSpace || line->points.empty()) continue;
            const std::string from = PlaceOf(line->points.front()), to = PlaceOf(line->points.back());
            if (!from.empty() && !to.empty() && from != to) scene.ties[line->Host()] = line->Host()->name + from + to;
        }
        for (const Ref<ParticleSystem>& particles : m_world.All<ParticleSystem>())
            if (particles->IsPlaying()) add(*particles->Host());
        for (const Ref<Widget>& widget : m_world.All<Widget>())
            if (widget->DrawnAlpha() > 0 && IsOnScreen(*widget)) add(*widget->Host());
        for (const Ref<NetworkPlayer>& who : All()) {
            std::string clip = who->Character->LastAnim();
            std::erase_if(clip, [](char c) { return std::isdigit(c); });
            scene.states[NameOf(*who)] = std::string(Trim(clip));
            const float facing = who->Character->AimDirection().z * (who->IsEnemy() ? -1.f : 1.f);
            scene.states[NameOf(*who) + " looks"] = facing > 0.5f ? "ahead" : facing < -0.5f ? "back" : "aside";
        }
        if (const Ref<NetworkPlayer> player = GameManager::Instance().Player; player && player->Vehicle)
            if (const char* level = LEVELS[player->Vehicle->IMoveLevel()]; *level) scene.states["own drives"] = level;
        const CameraManager& camera = CameraManager::Instance();
        scene.states["camera"] = Format("{0:n0}0°", camera.Cam()->fieldOfView / 10);
        scene.states["follows"] = OwnerName(camera.followObject->Target);
        scene.states["looks at"] = OwnerName(camera.m_lookAtTarget->target);
        return scene;
    }
    static std::string OwnerName(const Ref<Object>& host) {
        for (const Ref<NetworkPlayer>& who : All())
            if (who && host == Ref<Object>(who->Host())) return NameOf(*who);
        return host ? host->name : "nobody";
    }
    // "@enemy" for places near the enemy, "@camera" for objects of the first-person view, else empty.
    static std::string PlaceOf(const Object& object) {
        return IsFirstPerson(object) ? "@camera" : PlaceOf(object.Position());
    }
    static bool IsFirstPerson(const Object& object) {
        const Object* at = &object;
        while (at && at != &*CameraManager::Instance().CamTrans()) at = at->Owner();
        return at != nullptr;
    }
    static std::string PlaceOf(Vector3 at) {
        std::string name;
        float leastDistance = 70;
        for (const Ref<NetworkPlayer>& who : All()) {
            const Vector3 offset = who->_position() - at;
            const float distance = std::hypot(offset.x, offset.z);
            if (distance < leastDistance) leastDistance = distance, name = "@" + NameOf(*who);
        }
        return name;
    }
    // Objects in a fighter's badge are named after the fighter. Those of its health bar share the name "enemy's bar".
    static std::string NameOf(const Object& object) {
        static const std::set<std::string_view> barParts{"back", "front", "m_hpBar", "m_hpDamagedBar", "m_hpText"};
        for (const Object* at = &object; at; at = at->Owner())
            for (const Ref<NetworkPlayer>& who : All())
                if (who && who->UiProfile() && at == &*who->UiProfile()->Host())
                    return NameOf(*who) + "'s " + (barParts.contains(object.name) ? "bar" : object.name);
        std::string name = object.name;
        if (IsFirstPerson(object)) return name;  // keeps the number, which tells effects apart
        while (!name.empty() && std::isdigit(name.back())) name.pop_back();  // equal objects share a name
        return name;
    }
    static std::string NameWithBearer(const Object& object) {
        const std::string name = NameOf(object);
        for (const Object* at = &object; at; at = at->Owner())
            for (const Ref<NetworkPlayer>& who : All())
                if (who && at == &*who->Host()) return NameOf(*who) + "'s " + name;
        return name;
    }
    // The fighters' names and icons on a widget, from left to right.
    static std::string NamesOn(const Object& object) {
        std::map<float, std::string> namesByX;
        for (const Ref<Label>& label : const_cast<Object&>(object).AllBelow<Label>(false))
            for (const Ref<NetworkPlayer>& who : All())
                if (!who->Name.empty() && label->text.find(who->Name) != std::string::npos)
                    namesByX[label->Corners()[0].x] = NameOf(*who);
        for (const Ref<Sprite>& sprite : const_cast<Object&>(object).AllBelow<Sprite>(false)) {
            const std::string picture = Read(Ref<Object>(sprite->Host()));
            if (sprite->DrawnAlpha() > 0 && picture.find("con") != std::string::npos)
                namesByX[sprite->Corners()[0].x] = picture;
        }
        std::string text;
        for (const auto& [x, name] : namesByX) text += (text.empty() ? "(" : ">") + name;
        return text.empty() ? "" : text + ")";
    }

    static void Collect(Object& object, ObjectSet& objects, bool onlyActive) {
        if (onlyActive && !object.IsActiveSelf()) return;
        objects.insert(&object);
        for (int i = 0; i < int(object.Count()); ++i) Collect(*object.Child(i), objects, onlyActive);
    }
    void AddEvent(const std::string& event) {
        if (m_events.insert(event).second) m_timeline.emplace_back(m_world.clock.now - m_begin, event);
    }
    // True if the particles have random lifetimes, so that the duration varies.
    static bool HasRandomDuration(const Object& object) {
        return std::ranges::any_of(const_cast<Object&>(object).AllBelow<ParticleSystem>(), [](const auto& particles) {
            const Range& life = particles->lifetime;
            return (life.to - life.from) * particles->lifetimeFactor > 0.1f;
        });
    }
    static float SizeOf(const Object& object) {
        const Vector3 scale = abs(object.WorldScale());
        return std::max({scale.x, scale.y, scale.z});
    }
    // Returns the size in steps of a factor of two, or an empty text for the original size.
    static std::string SizeText(float scale) {
        const float step = scale > 0 ? std::round(std::log2(scale)) : 0;
        return step > 0 ? Format(" ×{0:n0}", std::exp2(step)) : step < 0 ? Format(" ×1/{0:n0}", std::exp2(-step)) : "";
    }
    static std::string NewTextures(const Scene& oldScene, const Scene& newScene, const std::string& part) {
        const auto was = oldScene.textures.find(part), is = newScene.textures.find(part);
        std::string names;
        if (is != newScene.textures.end())
            for (const std::string& name : is->second)
                if (was == oldScene.textures.end() || !was->second.contains(name))
                    names += (names.empty() ? " (" : ", ") + name;
        return names.empty() ? "" : names + ")";
    }
    void EndStays() {
        std::erase_if(m_stays, [&](const auto& entry) {
            const auto& [object, stay] = entry;
            if (m_lastDrawn.contains(object)) return false;
            double& longest = m_seconds[stay.event];
            longest = std::max(longest, m_world.clock.now - stay.begin);
            return true;
        });
    }
    void Compare(const Scene& oldScene, const Scene& newScene) {
        // If an object appears together with those below it, only the object is listed.
        for (const auto& [object, thing] : newScene.things) {
            if (oldScene.things.contains(object) || m_lastDrawn.contains(object) || IsNoise(thing.name)) continue;
            if (m_activeAtBegin.contains(object) && !thing.isDrawn) continue;
            const bool isWidget = thing.object->Get<Widget>() || !thing.object->AllBelow<Widget>(true).empty();
            const bool isOwnPart = thing.parent && !m_activeAtBegin.contains(thing.parent);
            if (isOwnPart && !(isWidget && m_lastDrawn.contains(thing.parent)))
                continue;  // it appeared together with the object above it
            const std::string event = "+" + thing.name + (isWidget ? NamesOn(*object) : PlaceOf(*object));
            AddEvent(event);
            if (!isWidget) m_sizes[object] = {event, SizeOf(*object)};
            if (!HasRandomDuration(*object)) m_stays[object] = {event, m_world.clock.now};
            if (!isWidget && !IsPooled(thing.name))
                m_flights.try_emplace(object, Flight{thing.name, PlaceOf(*object), PlaceOf(*object)});
        }
        for (const auto& [object, thing] : oldScene.things) {
            if (!thing.isDrawn || newScene.things.contains(object)) continue;
            const SceneObject* root = &thing;
            for (auto at = oldScene.things.find(object); at != oldScene.things.end();
                 at = oldScene.things.find(at->second.parent))
                if (!at->first || !at->first->IsActiveSelf()) root = &at->second;
            if (!IsNoise(root->name)) AddEvent("-" + root->name);
        }
        std::set<std::string> parts;
        for (const auto* scene : {&oldScene, &newScene})
            for (const auto& [part, looks] : scene->parts) parts.insert(part);
        for (const std::string& part : parts) {
            const auto was = oldScene.parts.find(part), is = newScene.parts.find(part);
            if (was == oldScene.parts.end())
                AddEvent("+" + part);
            else if (is == newScene.parts.end())
                AddEvent("-" + part);
            else if (was->second != is->second)
                AddEvent("~" + part + NewTextures(oldScene, newScene, part));
        }
        for (const auto& [object, tie] : newScene.ties)
            if (const auto was = oldScene.ties.find(object); was == oldScene.ties.end() || was->second != tie)
                AddEvent("=" + tie);
        for (const auto& [who, state] : newScene.states)
            if (const auto was = oldScene.states.find(who); was == oldScene.states.end() || was->second != state)
                AddEvent(who + ":" + state);
    }
    // Texts for the values of VehicleObject::eLevel, empty for normal driving.
    static constexpr const char* LEVELS[] = {"",          "",
                                             "",          "while aiming",
                                             "not",       "to a place",
                                             "in a rush", "out of the way",
                                             "on a rope", "knocked back",
                                             "a tanker",  "by network"};
    World& m_world;
    std::map<std::string, Drive> m_drives;
    Readings m_readings{m_world, [](const Object& object) { return NameWithBearer(object); }};
    std::map<const AudioClip*, std::string> m_banks;
    std::unordered_map<Ref<Object>, Flight> m_flights;
    std::unordered_map<Ref<Object>, Stay> m_stays;
    std::map<std::string, double> m_seconds;  // longest stay of each event
    std::unordered_map<Ref<Object>, Size> m_sizes;
    Sounds m_playingSounds;
    std::set<std::string> m_soundsAtBegin;
    Scene m_firstScene;
    std::unordered_map<Ref<Object>, std::string> m_partNames;
    ObjectSet m_bodies;                      // fighters with their equipment and vehicles
    ObjectSet m_activeAtBegin, m_lastDrawn;  // objects that were active at Begin; objects drawn at the latest Look
    double m_begin = 0;
    std::vector<std::pair<double, std::string>> m_timeline;
    std::set<std::string> m_events;
};
