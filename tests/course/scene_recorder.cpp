/*
 * Records what a player sees and hears as named events. Begin captures a scene for comparison;
 * OnFrame then follows sounds and movements, and Observe compares a new Capture with the first
 * scene and turns the differences into events. Equal names are merged into one event in m_events,
 * which holds its start, count and largest values. TakeEvents hands the events out and empties the
 * list, while RemainingChanges tells what still differs from the first scene. Observe and
 * RemainingChanges need a Begin before them, since its results are what they compare with.
 */
#include "tests/course/scene_recorder.h"

#include "core/text.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/equipment_figure.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/game_manager.h"
#include "game/battle/rider/armor.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/rider/helm.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/projectile.h"
#include "game/battle/weapons/weapon.h"
#include "game/presentation/sound/audio_clip_manager.h"
#include "render/effects.h"
#include "render/render.h"
#include "ui/sprite.h"
#include "ui/testing.h"
#include "ui/widget.h"

static constexpr float MIN_MOVE_DISTANCE = 8;
static constexpr float ROUNDING_SECONDS = 0.005f;  // in the position of a sound that is restarted in the next frame
// Names of VehicleObject::eLevel; those without a name aren't recorded.
static constexpr const char* LEVEL_NAMES[] = {"",          "",
                                              "",          "while aiming",
                                              "not",       "to a place",
                                              "in a rush", "out of the way",
                                              "on a rope", "knocked back",
                                              "a tanker",  "by network"};

static const auto& All() { return GameManager::Instance().m_playerList; }

// Numbers the fighters of a team by their slots and skips the player: with the player in slot 0
// and mates in slots 1 and 2, these become "mate" and "mate2". The names don't depend on the order
// of the list.
std::string SceneRecorder::NameOf(const NetworkPlayer& player) {
    if (player.IsMy()) return "own";
    int earlierCount = 0;
    for (const Ref<NetworkPlayer>& who : All())
        earlierCount += !who->IsMy() && who->Team == player.Team && who->TeamSlot < player.TeamSlot;
    return (player.IsEnemy() ? "enemy" : "mate") + (earlierCount ? std::to_string(earlierCount + 1) : "");
}

SceneRecorder::SceneRecorder(World& world) : m_world(world) {
    // The clips of a bank share the bank's name, so that it doesn't matter which of them is
    // played.
    for (const auto& bank : AudioClipManager::Instance().soundInfos)
        for (const Ref<AudioClip>& clip : bank.sounds)
            if (clip) m_bankNames[&*clip] = bank.name;
    // Includes hidden objects. Capture uses the set to tell a fighter's own objects from things
    // attached later, so the fighters must be complete when the recorder is created.
    for (const Ref<NetworkPlayer>& who : All()) CollectObjects(*who->Host(), m_fighterObjects, false);
}

// The order matters: m_partNames is emptied before Capture fills it again, and the events are
// cleared after OnFrame, which may report sounds that are already playing as new. Objects that are
// hidden now stay out of m_knownObjects and can count as new when they are shown.
void SceneRecorder::Begin() {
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

// Describes the whole scene by comparing it with an empty one: without known objects and playing
// sounds, everything present counts as new. m_knownObjects is then empty, so a new recording needs
// Begin again.
std::string SceneRecorder::Describe() {
    Begin();
    m_events.clear(), m_playingSounds.clear(), m_knownObjects.clear();
    OnFrame();
    const Scene scene = Capture();
    AddDifferences({}, scene);
    std::string text = TakeEvents(WITHOUT_TIMES);
    for (const auto& [part, place] : scene.places) text += LINE_START + part + " is at" + PlaceText(place.Middle());
    return text + DescribeFigures() + m_screen.VisibleWidgets();
}

// AddDifferences needs m_lastObjects from the previous call to tell what has just appeared. Only
// then is it replaced by the present objects, with which EndVisibleTimes finds what has gone.
void SceneRecorder::Observe() {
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

// Must run each frame: a sound that starts and ends between two calls is missed, and a restart
// shows only in its position.
void SceneRecorder::OnFrame() {
    m_screen.TrackMotion();
    for (const Ref<NetworkPlayer>& who : All())
        if (who && who->Vehicle) m_movements[NameOf(*who)].MoveTo(who->Vehicle->_position(), m_world.clock.now);
    const Sounds oldSounds = std::exchange(m_playingSounds, {});
    const double now = m_world.clock.now;
    for (const Ref<AudioSource>& source : m_world.All<AudioSource>(true)) {
        // Later sounds replace earlier ones of the same name, so the newest one counts. A muted
        // source plays nothing here; muting a sound early thus reads as a cut.
        std::map<std::string, AudioSource::PlayingSound> newestSounds;
        for (const AudioSource::PlayingSound& sound : source->PlayingSounds())  // oldest first
            if (sound.clip && !source->isMuted) newestSounds[NameOf(*sound.clip)] = sound;
        const auto oldEntry = oldSounds.find(source);
        for (const auto& [name, newestSound] : newestSounds) {
            const bool isOld = oldEntry != oldSounds.end() && oldEntry->second.contains(name);
            // The sound has started again if its position went back, as from 0.30 s in the last
            // frame to 0.02 s now. Looping sources go back by themselves and are left out.
            const bool isRepeated =
                isOld && !source->isLooping && newestSound.time + ROUNDING_SECONDS < oldEntry->second.at(name).position;
            Sound& sound = m_playingSounds[source][name];
            if (!isOld || isRepeated) {
                const std::string location = source->is3D ? LocationOf(source->Host()->Position()) : "";
                sound = {"'" + name + "'" + location, EarliestEndOf(*source, *newestSound.clip)};
                Event& event = AddEvent(sound.event);
                event.volume = VolumeOf(*source), event.pitch = PitchOf(*source), ++event.count;
            } else {
                // Keeps the event's name and the expected end from the start, even if the source
                // has moved to another fighter since.
                sound = oldEntry->second.at(name);
            }
            sound.position = newestSound.time;
            // Looks the event up without creating it, because TakeEvents may have handed it out
            // while the sound goes on. The loudest volume counts, as with a sound that fades in.
            const auto event = m_events.find(sound.event);
            if (event != m_events.end()) event->second.volume = std::max(event->second.volume, VolumeOf(*source));
        }
    }
    for (const auto& [source, sounds] : oldSounds)
        for (const auto& [name, sound] : sounds)
            if (const auto newEntry = m_playingSounds.find(source);
                now < sound.end && (newEntry == m_playingSounds.end() || !newEntry->second.contains(name)))
                AddEvent(sound.event + " cut");
}

// Ends a period: flights become events first, then all events are handed out. Sounds that go on
// and m_lastObjects stay, so the next period doesn't report them as new. A flight that ends near
// the fighter where it began makes no event; the others get the begin -1, which stands for no
// time.
std::string SceneRecorder::TakeEvents(WithTimes hasTimes) {
    for (const auto& [object, flight] : std::exchange(m_flights, {}))
        if (!flight.from.empty() && !flight.to.empty() && flight.from != flight.to)
            AddEvent(flight.name + " " + flight.from + ">" + flight.to).begin = -1;
    m_visibleTimes.clear();  // these objects are still visible, so their durations aren't known
    std::string text;
    for (const auto& [name, event] : std::exchange(m_events, {})) text += LINE_START + name + event.Details(hasTimes);
    return text;
}

std::string SceneRecorder::ScreenChanges() const {
    std::string text = m_screen.Changes();
    for (const auto& [who, movement] : m_movements)
        if (const std::string how = movement.DrivingStyle(); !how.empty()) text += LINE_START + who + how;
    return text;
}

// Rounds the start to whole seconds, so 1.4 s falls under 1 and 1.6 s under 2. It leaves m_events
// as they are and must be called before TakeEvents, which empties them.
std::string SceneRecorder::EventsBySecond() const {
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

// Vehicles may have turned, so only the distance from the vehicle's middle and the height count.
static Vector3 IgnoreTurn(const std::string& part, const Vector3& place) {
    // (30, 20, 40) and (40, 20, -30) both become (50, 20, 0). The hands are measured in the
    // camera's own directions already, so they are compared as they are.
    return part == "hands" ? place : Vector3(std::hypot(place.x, place.z), place.y, 0);
}

// Drops the events recorded so far and compares the present with the first scene only.
// m_lastObjects must be empty for this, as AddDifferences would otherwise skip objects that the
// last Observe has already reported.
std::string SceneRecorder::RemainingChanges() {
    OnFrame();
    m_events.clear(), m_lastObjects.clear();
    for (const auto& [source, sounds] : m_playingSounds)
        for (const auto& [name, sound] : sounds)
            if (!m_firstSounds.contains(name)) AddEvent("'" + name + "' goes on");
    Scene scene = Capture();
    // A state that may differ is set to its first value, so that AddDifferences finds it equal. If
    // the first scene lacks it, operator[] adds an empty one there, and both are empty.
    for (auto& [who, state] : scene.states)  // ignores changes of all states that aren't named here
        if (!std::set<std::string>{"die", "run", "stun", "pull", "defencing"}.contains(state) && who != "camera" &&
            who != "own drives" && who != "follows" && who != "looks at" && !state.starts_with("in "))
            state = m_firstScene.states[who];
    AddDifferences(m_firstScene, scene);
    for (const auto& [part, place] : scene.places)
        if (const auto oldPlace = m_firstScene.places.find(part);
            oldPlace != m_firstScene.places.end() &&
            distance(IgnoreTurn(part, oldPlace->second.Middle()), IgnoreTurn(part, place.Middle())) > MIN_MOVE_DISTANCE)
            AddEvent(part + " is elsewhere");
    return TakeEvents(WITHOUT_TIMES);
}

std::string SceneRecorder::DescribeFigures() const {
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

float SceneRecorder::VolumeOf(const AudioSource& source) {
    return source.volume * (source.group ? source.group->FiniteLevels().volume : 1);
}

float SceneRecorder::PitchOf(const AudioSource& source) {
    return source.pitch * (source.group ? source.group->FiniteLevels().pitch : 1);
}

// Before this time a sound that vanishes counts as cut. A clip of 2 s gives 1.2 s after its start:
// gone after 1 s it was cut, after 1.5 s it wasn't. Looping sounds have no end, so stopping them
// is always a cut.
double SceneRecorder::EarliestEndOf(const AudioSource& source, const AudioClip& clip) const {
    if (source.isLooping) return std::numeric_limits<double>::max();
    if (m_bankNames.contains(&clip)) return m_world.clock.now;  // never "cut", as a bank's clips differ in length
    return m_world.clock.now + clip.Length() * 0.6;
}

std::string SceneRecorder::NameOf(const AudioClip& clip) const {
    const auto bank = m_bankNames.find(&clip);
    return bank == m_bankNames.end() ? clip.name : bank->second;
}

// Climbs from the object to the fighter. The first known component on the way names the part and
// isn't replaced further up: a weapon in the rider's hand on a vehicle stays "weapon". Without one
// the result is "own's " with a trailing space, which Capture trims for shots. Objects outside all
// fighters give "".
std::string SceneRecorder::PartOf(const Object& object) {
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

// The value of a material on which nothing has set it.
static Vector4 DefaultValue(std::string_view name) { return Vector4(name == "_Color" ? 1.f : 0.f); }

SceneRecorder::Shading SceneRecorder::ShadingOf(const Renderer& renderer, std::set<std::string>& textures) {
    Shading shading;
    const auto addValues = [&](const ShaderValues* values) {
        if (!values) return;
        const ShaderValues::Entry* cutoff = values->Find("_Cutoff");
        // With a cutoff of 1 or more the overlay isn't visible, so its cutoff and texture are left
        // out and it compares like no overlay.
        const bool isOverlayHidden = cutoff && cutoff->value.x >= 1;
        for (const ShaderValues::Entry& entry : values->entries) {
            if (entry.name == "_Alpha") continue;  // not recorded, since players in front of the camera fade
            if (isOverlayHidden && (entry.name == "_Cutoff" || entry.name == "_SubTex")) continue;
            if (!entry.hasTexture && entry.value == DefaultValue(entry.name)) continue;  // looks as if never set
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
        // Shaders join the textures, so that NewTextures also names a changed shader.
        textures.insert(material->shader);
        addValues(&material->values);
    }
    addValues(renderer.FindOverrides(-1));
    return shading;
}

bool SceneRecorder::IsIgnored(const std::string& name) {
    const std::string lower = Lower(name);
    return lower.find("dust") != std::string::npos || lower.find("shadow") != std::string::npos || lower == "spray";
}

bool SceneRecorder::IsPooled(const std::string& name) {
    return name.starts_with("Effect") || name.find("(pool)") != std::string::npos;
}

// Sorts what is drawn: fighters' equipment goes into parts, shots that stick in a fighter and
// lines between fighters into links, the rest with its owners into objects. Clips, views and
// weapons become states in words.
SceneRecorder::Scene SceneRecorder::Capture() {
    Scene scene;
    const auto addObject = [&](Object& object) {
        // Adds the object and its parents and stops at one that is already there, since its
        // parents are too. The chain ends below a fighter's own objects, so an effect attached to
        // a fighter has no owner and stands for itself.
        for (Object *at = &object, *owner; at && !scene.objects.contains(at); at = owner) {
            owner =
                m_fighterObjects.contains(at) || (at->ParentPointer() && m_fighterObjects.contains(at->ParentPointer()))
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
            // A shot in flight is an object; one that sticks in a fighter becomes a link with the
            // part and the place. The parent's scale turns its local position into lengths of the
            // world.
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
        // Numbered variants of a clip share a name, as "hit1" and "hit2" become "hit".
        std::erase_if(clip, [](char c) { return std::isdigit(c); });
        scene.states[NameOf(*who)] = std::string(Trim(clip));
        // Enemies face the other way, so their z is turned round: an enemy aiming along -z gives 1
        // and looks "ahead".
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
    if (const Ref<Weapon> heldWeapon = GameManager::Instance().m_weapon; heldWeapon && heldWeapon->Host()->IsActive())
        scene.states["hands"] =
            heldWeapon->Host()->name +
            (heldWeapon->Host()->ParentPointer() ? " in " + heldWeapon->Host()->ParentPointer()->name : "");
    scene.states["camera"] = Format("{0:n0}0°", camera.Cam()->fieldOfView / 10);
    scene.states["follows"] = NameOfTarget(camera.followObject->Target);
    scene.states["looks at"] = NameOfTarget(camera.m_lookAtTarget->target);
    return scene;
}

// Sums the offsets of a part's drawn objects for their middle. Hands are measured in the camera's
// space, so turning the view doesn't move them. The other parts are measured from the vehicle in
// the directions of the world, which is why IgnoreTurn is needed later. Capture must have filled
// the parts.
void SceneRecorder::AddPlaces(Scene& scene) {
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

std::string SceneRecorder::PoseText(const Object& object) {
    const Vector3 at = glm::round(object.LocalPosition());
    // w is the cosine of half the angle. A rotation and its negative are the same, hence abs, and
    // min keeps acos defined if rounding makes w exceed 1. For w = 0.924 half the turn is 22.5°,
    // so 45° is printed, in steps of 15°.
    const float halfTurn = std::acos(std::min(std::abs(object.LocalRotation().w), 1.f));
    const int turn = int(std::lround(glm::degrees(halfTurn * 2) / 15)) * 15;
    return (at == Vector3(0) ? "" : Format(" ({0:0} {1:0} {2:0})", at.x, at.y, at.z)) +
           (turn ? Format(" turned by {0}°", turn) : "") + SizeText(SizeOf(object.LocalScale()));
}

bool SceneRecorder::IsBadgeOffScreen(const NetworkPlayer& player) {
    const Ref<UIIngameProfile> badge = player.UiProfile();
    // The screen is 2 units high with 0 in the middle, so y reaches 1 and x reaches width /
    // height, 1.78 at 1920×1080.
    const float halfWidth = float(Screen::Width()) / float(Screen::Height());
    return badge && badge->Host()->IsActive() && badge->Target() &&
           (std::abs(badge->_position().x) > halfWidth || std::abs(badge->_position().y) > 1);
}

std::string SceneRecorder::PlaceText(Vector3 at) {
    return Format(" ({0:0.0} {1:0.0} {2:0.0})", at.x / 10, at.y / 10, at.z / 10);
}

std::string SceneRecorder::NameOfTarget(const Ref<Object>& host) {
    for (const Ref<NetworkPlayer>& who : All())
        if (who && host == Ref<Object>(who->Host())) return NameOf(*who);
    return host ? host->name : "nobody";
}

std::string SceneRecorder::LocationOf(const Object& object) {
    return IsFirstPerson(object) ? "@camera" : LocationOf(object.Position());
}

// Climbs from the object to the camera; the camera itself counts too. Running past the topmost
// parent means that it isn't below the camera.
bool SceneRecorder::IsFirstPerson(const Object& object) {
    const Object* at = &object;
    while (at && at != &*CameraManager::Instance().CamTrans()) at = at->ParentPointer();
    return at != nullptr;
}

std::string SceneRecorder::LocationOf(Vector3 at) {
    const Ref<NetworkPlayer> who = NearestFighter(at);
    return who ? "@" + NameOf(*who) : "";
}

// Returns the nearest fighter within 70 units on the ground, or null. Height is ignored, so an
// effect high above a fighter still belongs to him. At equal distance the first in the list stays.
Ref<NetworkPlayer> SceneRecorder::NearestFighter(Vector3 at) {
    Ref<NetworkPlayer> nearest;
    float minDistance = 70;
    for (const Ref<NetworkPlayer>& who : All()) {
        const Vector3 offset = who->_position() - at;
        const float groundDistance = std::hypot(offset.x, offset.z);
        if (groundDistance < minDistance) minDistance = groundDistance, nearest = who;
    }
    return nearest;
}

std::string SceneRecorder::OffsetOf(const Object& object) {
    const Vector3 at = object.Position();
    // PlaceText divides by 10, so the factor 10 shows offsets from the camera in whole units.
    if (IsFirstPerson(object)) return PlaceText(CameraManager::Instance().CamTrans()->ToLocal(at) * 10.f);
    const Ref<NetworkPlayer> who = NearestFighter(at);
    return who ? PlaceText(at - who->_position()) : "";
}

// Everything below a fighter's badge is named after the fighter, and the pieces of the bar share
// the name "bar", so they make one event. Elsewhere, except below the camera, a trailing number is
// cut off: "shell12" becomes "shell".
std::string SceneRecorder::NameOf(const Object& object) {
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

const Object* SceneRecorder::BadgeOf(const Object& object) {
    for (const Object* at = &object; at; at = at->ParentPointer())
        for (const Ref<NetworkPlayer>& who : All())
            if (const Ref<UIIngameProfile> badge = who ? who->UiProfile() : Ref<UIIngameProfile>())
                if (at == &*badge->Host() || (badge->body && at == &*badge->body)) return at;
    return nullptr;
}

std::string SceneRecorder::NameWithFighter(const Object& object) {
    const std::string name = NameOf(object);
    for (const Object* at = &object; at; at = at->ParentPointer())
        for (const Ref<NetworkPlayer>& who : All())
            if (who && at == &*who->Host()) return NameOf(*who) + "'s " + name;
    return name;
}

// The map's key is the left edge, so names and icons come out from left to right, as in
// "(own>weaponIcon>enemy)". Players without a name are skipped, since an empty string is found in
// every text.
std::string SceneRecorder::NamesAndIcons(const Object& object) {
    std::map<float, std::string> namesByX;
    for (const Ref<Label>& label : const_cast<Object&>(object).AllBelow<Label>(false))
        for (const Ref<NetworkPlayer>& who : All())
            if (!who->Name.empty() && label->text.find(who->Name) != std::string::npos)
                namesByX[label->Corners()[0].x] = NameOf(*who);
    for (const Ref<Sprite>& sprite : const_cast<Object&>(object).AllBelow<Sprite>(false)) {
        const std::string icon = Read(Ref<Object>(sprite->Host()));
        if (sprite->DrawnAlpha() > 0 && icon.find("con") != std::string::npos) namesByX[sprite->Corners()[0].x] = icon;
    }
    std::string text;
    for (const auto& [x, name] : namesByX) text += (text.empty() ? "(" : ">") + name;
    return text.empty() ? "" : text + ")";
}

void SceneRecorder::CollectObjects(Object& object, ObjectSet& all, bool skipsHidden) {
    if (skipsHidden && !object.IsActiveSelf()) return;
    all.insert(&object);
    for (int i = 0; i < int(object.Count()); ++i) CollectObjects(*object.Child(i), all, skipsHidden);
}

SceneRecorder::Event& SceneRecorder::AddEvent(const std::string& name) {
    return m_events.try_emplace(name, Event{.begin = m_world.clock.now - m_begin}).first->second;
}

// True if the lifetimes of any particles below differ by more than 0.1 s: 0.2 to 0.5 s with the
// factor 1 spreads by 0.3 s. EndVisibleTimes doesn't record such durations, which would differ in
// each run.
bool SceneRecorder::HasRandomDuration(const Object& object) {
    return std::ranges::any_of(const_cast<Object&>(object).AllBelow<ParticleSystem>(), [](const auto& particles) {
        const Range& lifetime = particles->lifetime;
        return (lifetime.to - lifetime.from) * particles->lifetimeFactor > 0.1f;
    });
}

// Gives the nearest power of two, so slight differences don't show: 3 gives "×4", 0.3 gives
// "×1/4", and 1.2 gives nothing. A scale of 0 or less gives nothing either.
std::string SceneRecorder::SizeText(float scale) {
    const float exponent = scale > 0 ? std::round(std::log2(scale)) : 0;
    return exponent > 0   ? Format(" ×{0:n0}", std::exp2(exponent))
           : exponent < 0 ? Format(" ×1/{0:n0}", std::exp2(-exponent))
                          : "";
}

SceneRecorder::Event& SceneRecorder::AddChangedValues(Event& event, const auto& oldShadings, const auto& newShadings) {
    for (const auto& [object, shading] : newShadings) {
        const auto oldShading = oldShadings.find(object);
        if (oldShading == oldShadings.end()) continue;
        for (const auto& [name, value] : shading.values) {
            const auto first = oldShading->second.values.find(name);
            const Vector4 from = first == oldShading->second.values.end() ? DefaultValue(name) : first->second;
            if (distance(value, from) < 0.2f) continue;
            // Keeps the value farthest from the first one over all calls: if one component goes
            // from 1 to 0.5, then 0.1, then 0.7, the event keeps 0.1. Differences below 0.2 are
            // skipped.
            Vector4& largestValue = event.values.try_emplace(name, value).first->second;
            if (distance(value, from) > distance(largestValue, from)) largestValue = value;
        }
    }
    return event;
}

std::string SceneRecorder::NewTextures(const Scene& before, const Scene& newScene, const std::string& part) {
    const auto oldNames = before.textures.find(part), newNames = newScene.textures.find(part);
    std::string names;
    if (newNames != newScene.textures.end())
        for (const std::string& name : newNames->second)
            if (oldNames == before.textures.end() || !oldNames->second.contains(name))
                names += (names.empty() ? " (" : ", ") + name;
    return names.empty() ? "" : names + ")";
}

// Removes the objects that have gone and keeps the longest duration of each event. Durations are
// only as exact as the interval between two calls of Observe.
void SceneRecorder::EndVisibleTimes() {
    std::erase_if(m_visibleTimes, [&](const auto& entry) {
        const auto& [object, visibleTime] = entry;
        if (m_lastObjects.contains(object)) return false;
        double& longestTime = m_events[visibleTime.event].seconds;
        if (!visibleTime.hasRandomEnd) longestTime = std::max(longestTime, m_world.clock.now - visibleTime.begin);
        return true;
    });
}

// Writes the differences as events: "+" for what is new, "-" for what has gone, "~" for changed
// parts, "=" for links and ":" for states. A part that stays changed is found again at each call
// and falls into the same event.
void SceneRecorder::AddDifferences(const Scene& before, const Scene& newScene) {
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
        // True right after AddEvent has created the event with this same difference, so the exact
        // comparison holds. Of several objects that appear together the smallest text is kept,
        // whatever their order.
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
        // Climbs through the owners and keeps the highest that is gone or switched off. If a panel
        // with three labels closes, each label leads to the panel, and the three make one event
        // with the panel's name.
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
        if (const auto oldLink = before.links.find(object); oldLink == before.links.end() || oldLink->second != link)
            AddEvent("=" + link);
    for (const auto& [who, state] : newScene.states)
        if (const auto oldState = before.states.find(who); oldState == before.states.end() || oldState->second != state)
            AddEvent(who + ":" + state);
}
