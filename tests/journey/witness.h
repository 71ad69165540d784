// What a player can tell of a fight, in few words: who and what comes, goes, changes its look, moves or is heard.
//
//     Witness eyes(*home.world);
//     eyes.Begin();
//     ...                      eyes.Watch() a few times a second
//     EXPECT_EQ(eyes.Tell(), "+EffectExplosionCar@enemy  -enemy's vehicle  enemy:run  \"EXPLOSION_CAR\"");
#pragma once
#include <map>
#include <set>

#include "audio/audio.h"
#include "core/text.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/rider/armor.h"
#include "game/battle/rider/character_object.h"
#include "game/battle/rider/helm.h"
#include "game/battle/vehicle/vehicle_object.h"
#include "game/battle/weapons/weapon.h"
#include "game/presentation/sound/audio_clip_manager.h"
#include "render/effects.h"
#include "render/render.h"
#include "ui/widget.h"

// Works by comparing snapshots. Begin stores a first Scene, and each Watch takes another and
// compares it with that first one, not with the previous one, so a lasting change is found every
// time but stands only once in the set m_told. Sounds are followed apart from this, by Listen,
// from one call to the next. Begin has to come before Watch or Left, because Compare looks up each
// state in the first Scene with at(), which throws for an unknown name.
class Witness {
public:
    explicit Witness(World& of) : m_world(of) {
        for (const auto& bank : AudioClipManager::Instance().soundInfos)
            for (const Ref<AudioClip>& clip : bank.sounds)
                if (clip) m_banks[&*clip] = bank.name;
    }

    // Listen runs here just to fill m_playing, so that sounds which are already playing aren't
    // told later as new. What it told is thrown away again.
    void Begin() {
        m_first = See();
        m_told.clear();
        Listen();
        m_told.clear();
    }
    // Something that comes and goes again between two calls is missed, since both scenes then look
    // the same.
    void Watch() {
        Compare(m_first, See());
        Listen();
    }
    // Empties m_told, so the next call tells what was found since. The set sorts its entries as
    // text, so their order says nothing about time. A change that still lasts is told again after
    // the next Watch.
    std::string Tell() {
        std::string all;
        for (const std::string& one : std::exchange(m_told, {})) all += (all.empty() ? "" : "  ") + one;
        return all;
    }
    // What isn't as it was at the beginning.
    std::string Left() {
        m_told.clear();
        Compare(m_first, See());
        return Tell();
    }

private:
    static const auto& All() { return GameManager::Instance().m_playerList; }

    // The name is copied because Compare tells of things that are gone. By then the pointers of
    // the first scene may point to destroyed objects, so they serve as keys and are never
    // followed.
    struct Thing {
        std::string name;
        const Object* above = nullptr;
    };
    struct Scene {
        std::map<const Object*, Thing> things;                          // beside the participants
        std::map<std::string, std::map<const Object*, size_t>> parts;   // of them: what is drawn, and its look
        std::map<std::string, std::string> states;                      // clips, the lens
    };

    // "own", "mate", "mate2", "enemy", "enemy2" …, as they sit.
    static std::string NameOf(const NetworkPlayer& one) {
        // The own player isn't counted, so the first mate gets no number. With enemies in the
        // slots 0, 1 and 2, the last one has two before him and becomes "enemy3".
        if (one.IsMy()) return "own";
        int before = 0;
        for (const Ref<NetworkPlayer>& who : All())
            before += !who->IsMy() && who->Team == one.Team && who->TeamSlot < one.TeamSlot;
        return (one.IsEnemy() ? "enemy" : "mate") + (before ? std::to_string(before + 1) : "");
    }

    // "enemy's vehicle"; nothing for what only hangs on him for a while.
    std::string PartOf(const Object& one) {
        // Climbs from the object to the participant's own host. The first part met on the way
        // stays, so a weapon that hangs below the rider counts as "weapon" and not as "rider".
        std::string part;
        for (const Object* at = &one; at; at = at->Owner())
            for (const Ref<NetworkPlayer>& who : All()) {
                if (!who) continue;
                const auto is = [&](const auto& component) { return component && &*component->Host() == at; };
                if (part.empty()) {
                    if (std::ranges::any_of(who->m_weaponList, is)) part = "weapon";
                    else if (is(who->m_equipHelmet)) part = "helmet";
                    else if (is(who->m_equipArmor)) part = "armour";
                    else if (is(who->Character)) part = "rider";
                    else if (is(who->Vehicle)) part = "vehicle";
                }
                if (is(who)) return NameOf(*who) + "'s " + part;
            }
        return "";
    }
    // Sums up shader, colour, cutoff and textures in one number that is good just for comparing
    // within one run, as it contains addresses. Values are rounded to one decimal, so a colour
    // that changes from 0.50 to 0.51 keeps its look.
    static size_t LookOf(const Renderer& one) {
        std::string text;
        const auto add = [&](const ShaderValues* values) {
            if (!values) return;
            for (const auto& entry : values->entries)
                if (entry.name == "_Color" || entry.name == "_Cutoff" || entry.hasTexture)
                    text += Format("{0}{1:0.0}{2:0.0}{3:0.0}{4:0.0}{5} ", entry.name, entry.value.x, entry.value.y, entry.value.z,
                                   entry.value.w, uintptr_t(entry.texture ? &*entry.texture : nullptr) % 1000003);
        };
        // The comma keeps both steps under the `if`; a semicolon there would read the values of an
        // empty material too.
        for (const Ref<Material>& material : one.materials)
            if (material) text += material->shader, add(&material->values);
        add(one.FindOverrides(-1));
        return std::hash<std::string>()(text);
    }
    static bool IsNoise(const std::string& name) {  // dust comes and goes with the ground
        const std::string low = Lower(name);
        return low.find("dust") != std::string::npos || low.find("shadow") != std::string::npos;
    }

    Scene See() {
        Scene scene;
        const auto add = [&](const Object& one) {
            // Records the owners as well and stops at the first known one. This is enough, as that
            // one's owners were recorded along with it. Compare relies on this to find the top of
            // whatever came or went.
            for (const Object* at = &one; at && !scene.things.contains(at); at = at->Owner())
                scene.things[at] = {at->name, at->Owner()};
        };
        for (const Ref<Renderer>& one : m_world.All<Renderer>()) {
            if (!one->IsEnabled()) continue;
            // Particles are judged below by whether they play, not by whether their renderer is
            // enabled.
            if (one->Host()->Get<ParticleSystem>()) continue;
            const std::string part = PartOf(*one->Host());
            if (part.empty()) add(*one->Host());
            else scene.parts[part][&*one->Host()] = LookOf(*one);
        }
        for (const Ref<ParticleSystem>& one : m_world.All<ParticleSystem>())
            if (one->IsPlaying()) add(*one->Host());
        for (const Ref<Widget>& one : m_world.All<Widget>())
            if (one->DrawnAlpha() > 0) add(*one->Host());
        for (const Ref<NetworkPlayer>& who : All()) {
            std::string clip = who->Character->LastAnim();
            // Drops digits so that numbered variants of a clip count as the same state: "run 2"
            // becomes "run".
            std::erase_if(clip, [](char c) { return std::isdigit(c); });
            scene.states[NameOf(*who)] = std::string(Trim(clip));
        }
        const CameraManager& lens = CameraManager::Instance();
        // Whole degrees, so that tiny movements of the zoom aren't told as changes.
        scene.states["lens"] = Format("{0:n0}°", lens.Cam()->fieldOfView);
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
    static std::string Near(const Object& one) {
        for (const Object* at = &one; at; at = at->Owner())
            if (at == &*CameraManager::Instance().CamTrans()) return "@lens";
        std::string best;
        // Both the limit and the smallest distance so far. Height is ignored, and if nobody is
        // nearer than 70, the place stays empty.
        float least = 70;
        for (const Ref<NetworkPlayer>& who : All()) {
            const Vector3 way = who->_position() - one.Position();
            const float far = std::hypot(way.x, way.z);
            if (far < least) least = far, best = "@" + NameOf(*who);
        }
        return best;
    }
    // The names that stand there, from left to right.
    static std::string Names(const Object& one) {
        std::map<float, std::string> found;
        for (const Ref<Label>& label : const_cast<Object&>(one).AllBelow<Label>(false))
            for (const Ref<NetworkPlayer>& who : All())
                if (!who->Name.empty() && label->text.find(who->Name) != std::string::npos)
                    found[label->Corners()[0].x] = NameOf(*who);
        std::string all;
        for (const auto& [x, name] : found) all += (all.empty() ? "(" : ">") + name;
        return all.empty() ? "" : all + ")";
    }

    void Compare(const Scene& before, const Scene& now) {
        // Tells only the top of a new branch: a thing counts if it has no owner or its owner was
        // there before. If an effect brings three children, just the effect is told. The loop for
        // things that are gone does the same with the scenes swapped.
        for (const auto& [one, thing] : now.things)
            if (!before.things.contains(one) && (!thing.above || before.things.contains(thing.above)) && !IsNoise(thing.name)) {
                // Text on a widget says whom it concerns, for example "(own>enemy)", whereas other
                // things are told with their place.
                const bool isWidget = bool(const_cast<Object*>(one)->Get<Widget>()) || !const_cast<Object*>(one)->AllBelow<Widget>(true).empty();
                m_told.insert("+" + thing.name + (isWidget ? Names(*one) : Near(*one)));
            }
        for (const auto& [one, thing] : before.things)
            if (!now.things.contains(one) && (!thing.above || now.things.contains(thing.above)) && !IsNoise(thing.name))
                m_told.insert("-" + thing.name);
        std::set<std::string> parts;
        for (const auto* scene : {&before, &now})
            for (const auto& [part, drawn] : scene->parts) parts.insert(part);
        for (const std::string& part : parts) {
            const auto was = before.parts.find(part), is = now.parts.find(part);
            if (was == before.parts.end()) m_told.insert("+" + part);
            else if (is == now.parts.end()) m_told.insert("-" + part);
            else if (was->second != is->second) m_told.insert("~" + part);
        }
        for (const auto& [who, state] : now.states)
            if (before.states.at(who) != state) m_told.insert(who + ":" + state);
    }
    void Listen() {
        for (const Ref<AudioSource>& one : m_world.All<AudioSource>(true)) {
            const AudioClip* clip = one->IsPlaying() ? &*one->clip : nullptr;
            // Tells a sound when a source's clip differs from the one at the last call. A clip
            // that plays on is told once. When it stops, null is stored, so the same clip is told
            // again at its next start, provided that a call fell into the pause.
            if (std::exchange(m_playing[&*one], clip) == clip || !clip) continue;
            const auto bank = m_banks.find(clip);
            m_told.insert("\"" + (bank == m_banks.end() ? one->Host()->name : bank->second) + "\"");
        }
    }

    World& m_world;
    std::map<const AudioClip*, std::string> m_banks;
    std::map<const AudioSource*, const AudioClip*> m_playing;
    Scene m_first;
    std::set<std::string> m_told;
};
