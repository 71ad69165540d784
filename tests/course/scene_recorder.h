// What a player can tell of a fight, in few words: who and what comes, goes, changes its look, moves or is heard.
//
//     SceneRecorder eyes(*home.world);
//     eyes.Begin();
//     ...                      eyes.Look() a few times a second, eyes.Listen() each frame
//     EXPECT_EQ(eyes.Tell(), "'EXPLOSION_CAR', +EffectExplosionCar@enemy, -enemy's vehicle, enemy:run");
//
// Behind what has come and gone stands how long it stayed: "+StunStar@enemy 1.5 s".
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
    // "own", "mate", "mate2", "enemy", "enemy2" …, as they sit.
    static std::string NameOf(const NetworkPlayer& one) {
        if (one.IsMy()) return "own";
        int before = 0;
        for (const Ref<NetworkPlayer>& who : All())
            before += !who->IsMy() && who->Team == one.Team && who->TeamSlot < one.TeamSlot;
        return (one.IsEnemy() ? "enemy" : "mate") + (before ? std::to_string(before + 1) : "");
    }
    explicit SceneRecorder(World& of) : m_world(of) {
        for (const auto& bank : AudioClipManager::Instance().soundInfos)
            for (const Ref<AudioClip>& clip : bank.sounds)
                if (clip) m_banks[&*clip] = bank.name;
        for (const Ref<NetworkPlayer>& who : All()) Know(*who->Host(), m_bodies, false);
    }

    void Begin() {
        m_parts.clear();
        m_first = See();
        m_known.clear(), m_last.clear();
        for (const Ref<Object>& root : m_world.Roots()) Know(*root, m_known, true);
        Listen();
        m_playedFirst.clear();
        for (const auto& [source, sounds] : m_playing)
            for (const auto& [name, end] : sounds) m_playedFirst.insert(name);
        m_readings.Begin();
        m_drives.clear(), m_ways.clear();
        m_told.clear(), m_course.clear();
        m_stays.clear(), m_seconds.clear();
        m_begin = m_world.clock.now;
    }
    void Look() {
        m_readings.Look();
        const Scene now = See();
        Compare(m_first, now);
        m_last.clear();
        for (const auto& [one, thing] : now.things) m_last.insert(one);
        EndStays();
        for (auto& [one, way] : m_ways)
            if (one && now.things.contains(one)) way.to = Near(*one);
    }
    void Listen() {  // each frame: some sounds are short
        m_readings.Follow();
        for (const Ref<NetworkPlayer>& who : All())
            if (who && who->Vehicle) m_drives[NameOf(*who)].Go(who->Vehicle->_position(), m_world.clock.now);
        const Sounds before = std::exchange(m_playing, {});
        const double now = m_world.clock.now;
        for (const Ref<AudioSource>& one : m_world.All<AudioSource>(true))
            for (const AudioSource::Playing& sound : one->Sounding()) {
                if (!sound.clip || one->isMuted) continue;
                const std::string name = NameOf(*sound.clip);
                const auto was = before.find(one);
                const bool isNew = was == before.end() || !was->second.contains(name);
                if (isNew) Note("'" + name + "'");
                const bool isChance = m_banks.contains(&*sound.clip);  // others of its bank are longer
                m_playing[one][name] = !isNew     ? was->second.at(name)
                                       : isChance ? now
                                                  : now + sound.clip->Length() * 0.6;
            }
        for (const auto& [source, sounds] : before)
            for (const auto& [name, end] : sounds)
                if (const auto is = m_playing.find(source);
                    now < end && (is == m_playing.end() || !is->second.contains(name)))
                    Note("'" + name + "' cut");
    }
    std::string Tell() {
        for (const auto& [one, way] : std::exchange(m_ways, {}))
            if (!way.from.empty() && !way.to.empty() && way.from != way.to)
                m_told.insert(way.name + " " + way.from + ">" + way.to);
        for (const auto& [one, stay] : std::exchange(m_stays, {})) m_seconds.erase(stay.told);  // it is still there
        std::string all;
        for (const std::string& one : std::exchange(m_told, {})) {
            all += (all.empty() ? "" : ", ") + one;
            if (const auto gone = m_seconds.find(one); gone != m_seconds.end())
                all += Format(" {0:0.0} s", gone->second);
        }
        m_seconds.clear();
        return all;
    }
    std::string TellReadings() const {
        std::string all = m_readings.Tell();
        for (const auto& [who, drive] : m_drives)
            if (const std::string how = drive.How(); !how.empty()) all += (all.empty() ? "" : ", ") + who + how;
        return all;
    }
    // The same in its order, with seconds.
    std::string TellCourse() const {
        std::map<double, std::set<std::string>> groups;
        for (const auto& [seconds, one] : m_course) groups[std::round(seconds)].insert(one);
        std::string all;
        for (const auto& [seconds, group] : groups) {
            all += Format("{0}{1:n0} s |", all.empty() ? "" : "\n", seconds);
            for (const std::string& one : group) all += (one == *group.begin() ? " " : ", ") + one;
        }
        return all;
    }
    // What isn't as it was at the beginning.
    std::string Left() {
        Listen();
        m_told.clear(), m_last.clear();
        for (const auto& [source, sounds] : m_playing)
            for (const auto& [name, end] : sounds)
                if (!m_playedFirst.contains(name)) Note("'" + name + "' goes on");
        Scene now = See();
        for (auto& [who, state] : now.states)  // he may aim or rest
            if (!std::set<std::string>{"die", "run", "stun", "pull", "defencing"}.contains(state) && who != "lens" &&
                who != "own drives" && who != "follows" && who != "looks at")
                state = m_first.states[who];
        Compare(m_first, now);
        return Tell();
    }

private:
    // By reference: what is new may lie where something that is gone lay.
    using Those = std::unordered_set<Ref<Object>>;
    struct Thing {
        Ref<Object> object;
        std::string name;
        Ref<Object> above;
        bool isDrawn = false;  // else something below it is
    };
    struct Way {  // of what flies
        std::string name, from, to;
    };
    struct Stay {  // of what comes and goes
        std::string told;
        double begin = 0;
    };
    struct Drive {  // of one participant
        Vector3 last{0}, way{0}, fastest{0};
        double begin = 0, end = 0;
        int turns = 0;  // on the spot

        void Go(const Vector3& place, double now) {
            if (end > 0 && now > end) {
                const Vector3 step = (place - last) / float(now - end);
                if (length(step) > length(fastest)) fastest = step;
                turns += length(step) > 1 && dot(step, way) < 0;
                way = step;
            } else {
                begin = now;
            }
            last = place, end = now;
        }
        static std::string Name(const Vector3& way) {
            if (std::abs(way.x) > std::abs(way.z)) return way.x > 0 ? "right" : "left";
            return way.z > 0 ? "ahead" : "back";
        }
        std::string How() const {  // nothing: he drives about
            constexpr float RACES = 150, JUMPS = 1500, MOST_TURNS = 4;
            if (float(turns) > MOST_TURNS * float(end - begin)) return " wavers";
            const float most = length(fastest);
            return most > JUMPS ? " jumps" : most > RACES ? " races " + Name(fastest) : "";
        }
    };
    using Sounds = std::unordered_map<Ref<AudioSource>, std::map<std::string, double>>;  // and when it may end
    struct Scene {
        std::unordered_map<Ref<Object>, Thing> things;  // beside the participants
        std::map<std::string, std::unordered_map<Ref<Object>, std::string>>
            parts;                                          // of them: what is drawn, and its look
        std::map<std::string, std::string> states;          // clips, the lens
        std::unordered_map<Ref<Object>, std::string> ties;  // what hangs between two, or clings to one
    };

    std::string NameOf(const AudioClip& clip) const {
        const auto bank = m_banks.find(&clip);
        return bank == m_banks.end() ? clip.name : bank->second;
    }
    // "enemy's vehicle"; nothing for what only hangs on him for a while.
    std::string PartOf(const Object& one) {
        std::string part;
        for (const Object* at = &one; at; at = at->Owner())
            for (const Ref<NetworkPlayer>& who : All()) {
                if (!who) continue;
                const auto is = [&](const auto& component) { return component && &*component->Host() == at; };
                if (part.empty()) {
                    if (std::ranges::any_of(who->m_weaponList, is))
                        part = "weapon";
                    else if (is(who->m_equipHelmet))
                        part = "helmet";
                    else if (is(who->m_equipArmor))
                        part = "armour";
                    else if (is(who->Character))
                        part = "rider";
                    else if (is(who->Vehicle))
                        part = "vehicle";
                }
                if (is(who)) return NameOf(*who) + "'s " + part;
            }
        return "";
    }
    // Its colours and what lies over them: nothing does where all of that is cut off.
    static std::string LookOf(const Renderer& one) {
        std::string look;
        const auto add = [&](const ShaderValues* values) {
            if (!values) return;
            const ShaderValues::Entry* cut = values->Find("_Cutoff");
            if (cut && cut->value.x >= 1) return;
            for (const ShaderValues::Entry& entry : values->entries) {
                if (entry.name == "_Alpha") continue;  // whoever is in the way fades
                look += entry.name;
                if (entry.hasValue)
                    for (int i = 0; i < 4; ++i) look += Format(" {0:0.0}", entry.value[i]);
                if (entry.hasTexture && entry.texture) look += entry.texture->name;
            }
        };
        for (const Ref<Material>& material : one.materials)
            if (material) look += material->shader + " ", add(&material->values);
        add(one.FindOverrides(-1));
        return look;
    }
    static bool IsNoise(const std::string& name) {  // dust comes and goes with the ground
        const std::string low = Lower(name);
        return low.find("dust") != std::string::npos || low.find("shadow") != std::string::npos || low == "spray";
    }

    // Effects stand where they are; but a pool may lend one again, somewhere else.
    static bool IsLent(const std::string& name) {
        return name.starts_with("Effect") || name.find("(pool)") != std::string::npos;
    }

    Scene See() {
        Scene scene;
        const auto add = [&](Object& one) {
            for (Object *at = &one, *above; at && !scene.things.contains(at); at = above) {
                above =
                    m_bodies.contains(at) || (at->Owner() && m_bodies.contains(at->Owner())) ? nullptr : at->Owner();
                scene.things[at] = {at, NameOf(*at), above};
            }
            scene.things[&one].isDrawn = true;
        };
        for (const Ref<Renderer>& one : m_world.All<Renderer>()) {
            if (!one->IsEnabled() || one->Host()->Get<ParticleSystem>()) continue;
            if (one->Host()->Above<EquipmentFigure>()) continue;                  // its model arrives whenever it does
            if (const Ref<Projectile> shot = one->Host()->Above<Projectile>()) {  // wherever it sticks
                if (const std::string part = PartOf(*shot->Host()); part.empty())
                    add(*shot->Host());
                else
                    scene.ties[shot->Host()] = NameOf(*shot->Host()) + " in " + std::string(Trim(part));
                continue;
            }
            // Of whom it was at first: the dead lie beside their seats.
            const std::string part = m_parts.try_emplace(one->Host(), PartOf(*one->Host())).first->second;
            if (part.empty())
                add(*one->Host());
            else
                scene.parts[part][one->Host()] = LookOf(*one);
        }
        for (const Ref<LineRenderer>& one : m_world.All<LineRenderer>()) {
            if (!one->IsEnabled() || !one->isWorldSpace || one->points.empty()) continue;
            const std::string from = Near(one->points.front()), to = Near(one->points.back());
            if (!from.empty() && !to.empty() && from != to) scene.ties[one->Host()] = one->Host()->name + from + to;
        }
        for (const Ref<ParticleSystem>& one : m_world.All<ParticleSystem>())
            if (one->IsPlaying()) add(*one->Host());
        for (const Ref<Widget>& one : m_world.All<Widget>())
            if (one->DrawnAlpha() > 0 && IsOnScreen(*one)) add(*one->Host());
        for (const Ref<NetworkPlayer>& who : All()) {
            std::string clip = who->Character->LastAnim();
            std::erase_if(clip, [](char c) { return std::isdigit(c); });
            scene.states[NameOf(*who)] = std::string(Trim(clip));
            const float ahead = who->Character->AimDirection().z * (who->IsEnemy() ? -1.f : 1.f);
            scene.states[NameOf(*who) + " looks"] = ahead > 0.5f ? "ahead" : ahead < -0.5f ? "back" : "aside";
        }
        if (const Ref<NetworkPlayer> own = GameManager::Instance().Player; own && own->Vehicle)
            if (const char* level = LEVELS[own->Vehicle->IMoveLevel()]; *level) scene.states["own drives"] = level;
        const CameraManager& lens = CameraManager::Instance();
        scene.states["lens"] = Format("{0:n0}0°", lens.Cam()->fieldOfView / 10);
        scene.states["follows"] = Who(lens.followObject->Target);
        scene.states["looks at"] = Who(lens.m_lookAtTarget->target);
        return scene;
    }
    static std::string Who(const Ref<Object>& host) {
        for (const Ref<NetworkPlayer>& who : All())
            if (who && host == Ref<Object>(who->Host())) return NameOf(*who);
        return host ? host->name : "nobody";
    }
    // Where something happens.
    static std::string Near(const Object& one) { return IsBeforeLens(one) ? "@lens" : Near(one.Position()); }
    static bool IsBeforeLens(const Object& one) {
        const Object* at = &one;
        while (at && at != &*CameraManager::Instance().CamTrans()) at = at->Owner();
        return at != nullptr;
    }
    static std::string Near(Vector3 at) {
        std::string best;
        float least = 70;
        for (const Ref<NetworkPlayer>& who : All()) {
            const Vector3 way = who->_position() - at;
            const float far = std::hypot(way.x, way.z);
            if (far < least) least = far, best = "@" + NameOf(*who);
        }
        return best;
    }
    // Of somebody's badge; its bar is one thing.
    static std::string NameOf(const Object& one) {
        static const std::set<std::string_view> bar{"back", "front", "m_hpBar", "m_hpDamagedBar", "m_hpText"};
        for (const Object* at = &one; at; at = at->Owner())
            for (const Ref<NetworkPlayer>& who : All())
                if (who && who->UiProfile() && at == &*who->UiProfile()->Host())
                    return NameOf(*who) + "'s " + (bar.contains(one.name) ? "bar" : one.name);
        std::string name = one.name;
        if (IsBeforeLens(one)) return name;                                  // a splash of oil is none of paint
        while (!name.empty() && std::isdigit(name.back())) name.pop_back();  // one of several alike
        return name;
    }
    static std::string NameWithBearer(const Object& one) {
        const std::string name = NameOf(one);
        for (const Object* at = &one; at; at = at->Owner())
            for (const Ref<NetworkPlayer>& who : All())
                if (who && at == &*who->Host()) return NameOf(*who) + "'s " + name;
        return name;
    }
    // The names and icons that stand there, from left to right.
    static std::string Names(const Object& one) {
        std::map<float, std::string> found;
        for (const Ref<Label>& label : const_cast<Object&>(one).AllBelow<Label>(false))
            for (const Ref<NetworkPlayer>& who : All())
                if (!who->Name.empty() && label->text.find(who->Name) != std::string::npos)
                    found[label->Corners()[0].x] = NameOf(*who);
        for (const Ref<Sprite>& sprite : const_cast<Object&>(one).AllBelow<Sprite>(false)) {
            const std::string picture = Read(Ref<Object>(sprite->Host()));
            if (sprite->DrawnAlpha() > 0 && picture.find("con") != std::string::npos)
                found[sprite->Corners()[0].x] = picture;
        }
        std::string all;
        for (const auto& [x, name] : found) all += (all.empty() ? "(" : ">") + name;
        return all.empty() ? "" : all + ")";
    }

    static void Know(Object& one, Those& all, bool isSeen) {
        if (isSeen && !one.IsActiveSelf()) return;
        all.insert(&one);
        for (int i = 0; i < int(one.Count()); ++i) Know(*one.Child(i), all, isSeen);
    }
    void Note(const std::string& one) {
        if (m_told.insert(one).second) m_course.emplace_back(m_world.clock.now - m_begin, one);
    }
    // Its last particle may live long or not.
    static bool FadesByChance(const Object& one) {
        return std::ranges::any_of(const_cast<Object&>(one).AllBelow<ParticleSystem>(), [](const auto& particles) {
            const Range& life = particles->lifetime;
            return (life.to - life.from) * particles->lifetimeFactor > 0.1f;
        });
    }
    void EndStays() {
        std::erase_if(m_stays, [&](const auto& entry) {
            const auto& [one, stay] = entry;
            if (m_last.contains(one)) return false;
            double& longest = m_seconds[stay.told];
            longest = std::max(longest, m_world.clock.now - stay.begin);
            return true;
        });
    }
    void Compare(const Scene& before, const Scene& now) {
        // Of what comes with all that hangs on it, the whole.
        for (const auto& [one, thing] : now.things) {
            if (before.things.contains(one) || m_last.contains(one) || IsNoise(thing.name)) continue;
            if (m_known.contains(one) && !thing.isDrawn) continue;
            const bool isWidget = thing.object->Get<Widget>() || !thing.object->AllBelow<Widget>(true).empty();
            const bool isOwnPart = thing.above && !m_known.contains(thing.above);
            if (isOwnPart && !(isWidget && m_last.contains(thing.above))) continue;  // screens fill later
            const std::string told = "+" + thing.name + (isWidget ? Names(*one) : Near(*one));
            Note(told);
            if (!FadesByChance(*one)) m_stays[one] = {told, m_world.clock.now};
            if (!isWidget && !IsLent(thing.name)) m_ways.try_emplace(one, Way{thing.name, Near(*one), Near(*one)});
        }
        for (const auto& [one, thing] : before.things) {
            if (!thing.isDrawn || now.things.contains(one)) continue;
            const Thing* whole = &thing;
            for (auto at = before.things.find(one); at != before.things.end();
                 at = before.things.find(at->second.above))
                if (!at->first || !at->first->IsActiveSelf()) whole = &at->second;
            if (!IsNoise(whole->name)) Note("-" + whole->name);
        }
        std::set<std::string> parts;
        for (const auto* scene : {&before, &now})
            for (const auto& [part, drawn] : scene->parts) parts.insert(part);
        for (const std::string& part : parts) {
            const auto was = before.parts.find(part), is = now.parts.find(part);
            if (was == before.parts.end())
                Note("+" + part);
            else if (is == now.parts.end())
                Note("-" + part);
            else if (was->second != is->second)
                Note("~" + part);
        }
        for (const auto& [one, tie] : now.ties)
            if (const auto was = before.ties.find(one); was == before.ties.end() || was->second != tie) Note("=" + tie);
        for (const auto& [who, state] : now.states)
            if (const auto was = before.states.find(who); was == before.states.end() || was->second != state)
                Note(who + ":" + state);
    }
    // What is more than his way through the lane.
    static constexpr const char* LEVELS[] = {"",          "",
                                             "",          "while aiming",
                                             "not",       "to a place",
                                             "to a blow", "out of the way",
                                             "on a rope", "thrown back",
                                             "a tanker",  "as told"};
    World& m_world;
    std::map<std::string, Drive> m_drives;
    Readings m_readings{m_world, [](const Object& one) { return NameWithBearer(one); }};
    std::map<const AudioClip*, std::string> m_banks;
    std::unordered_map<Ref<Object>, Way> m_ways;
    std::unordered_map<Ref<Object>, Stay> m_stays;
    std::map<std::string, double> m_seconds;  // the longest of those that have gone
    Sounds m_playing;
    std::set<std::string> m_playedFirst;
    Scene m_first;
    std::unordered_map<Ref<Object>, std::string> m_parts;
    Those m_bodies;         // of all who fight, with what they wear and drive
    Those m_known, m_last;  // what was active at first; what was there a moment ago
    double m_begin = 0;
    std::vector<std::pair<double, std::string>> m_course;
    std::set<std::string> m_told;
};
