// Records the sounds that begin to be audible while it exists.
//
//     SoundLog sounds(*duel.home.world);
//     duel.Shoot();
//     EXPECT_EQ(sounds.Count("HELMET_EFFECT/2_break"), 1);
#pragma once
#include <algorithm>
#include <map>
#include <string>
#include <vector>

#include "audio/audio.h"
#include "game/battle/player/network_player.h"
#include "io/files.h"
#include "world/world.h"

class SoundLog {
public:
    struct Sound {
        std::string name;           // the clip's file in assets/builtin/Sounds, without its extension
        Ref<NetworkPlayer> player;  // the player at whose place it is heard; null for all other sounds
        bool isLooping = false;
        bool isCutOff = false;  // it has stopped before its end
        // The short tunes for victory and defeat are sound effects.
        bool IsMusic() const { return isLooping && Files::Exists("assets/builtin/Sounds/" + name + ".song"); }
    };
    explicit SoundLog(World& world) : m_world(world) {
        RecordNewSounds();
        sounds.clear();  // these had begun before
        for (auto& [key, sound] : m_playing) sound.index = UNRECORDED;
        m_world.OnDraw.Add(m_listener);
    }
    ~SoundLog() { m_world.OnDraw.Remove(m_listener); }
    SoundLog(const SoundLog&) = delete;

    int Count(std::string_view name) const {  // `name`: a clip or a bank
        return int(std::ranges::count_if(sounds, [&](const Sound& sound) { return sound.name.starts_with(name); }));
    }
    std::vector<Sound> sounds;

private:
    void RecordNewSounds() {
        std::map<std::pair<const AudioSource*, const AudioClip*>, Playing> playing;
        for (const Ref<AudioSource>& source : m_world.All<AudioSource>(HIDDEN_TOO)) {
            const float volume = source->volume * (source->group ? source->group->volume : 1);
            if (source->isMuted || volume <= 0) continue;
            for (const AudioSource::PlayingSound& sound : source->PlayingSounds()) {
                const std::pair key(&*source, &*sound.clip);
                const auto old = m_playing.find(key);
                const bool isRepeated = old != m_playing.end() && sound.time < old->second.time && !source->isLooping;
                const bool isNew = old == m_playing.end() || isRepeated;
                if (isNew)
                    sounds.push_back({sound.clip->name.substr(sound.clip->name.find('/') + 1),
                                      source->is3D ? source->Host()->Above<NetworkPlayer>() : nullptr,
                                      source->isLooping});
                playing[key] = {isNew ? sounds.size() - 1 : old->second.index, sound.time, sound.clip->Length()};
            }
        }
        for (const auto& [key, sound] : m_playing) {
            constexpr float LONGEST_FRAME = 0.1f;
            const bool hasStopped = !playing.contains(key);
            if (hasStopped && sound.time + LONGEST_FRAME < sound.length && sound.index != UNRECORDED)
                sounds[sound.index].isCutOff = true;
        }
        m_playing = std::move(playing);
    }
    static constexpr size_t UNRECORDED = size_t(-1);
    struct Playing {
        size_t index = 0;  // in `sounds`
        float time = 0, length = 0;
    };
    World& m_world;
    std::map<std::pair<const AudioSource*, const AudioClip*>, Playing> m_playing;
    const Callback<float> m_listener{nullptr, [this](float) { RecordNewSounds(); }};
};
