/*
 * Builds a group of audio sources for each kind of sound a participant makes and picks a source
 * for each clip. OnWake fills the groups, and until then they have no carrier and stay silent. The
 * overloads that take a bank look up a clip and hand it to a group, to the voice or to the
 * explosion's own group. Voice and shots use one source each instead of a group. Init, Respawn and
 * Death move the carrier objects, and the sources on them go along.
 */
#include "game/battle/player/sound_control.h"

#include <algorithm>

#include "game/foundation/sound_switch.h"
#include "game/presentation/sound/audio_clip_manager.h"
#include "game/presentation/sound/audio_mixer_manager.h"

COMPONENT(SoundControl, MonoBehaviourObject)

void SoundControl::OnWake() {
    const std::pair<SourceGroup*, Ref<Object>> groups[] = {{&m_vehicleParts, vehiclePartsEffect},
                                                           {&m_vehicle, vehicleEffect},
                                                           {&m_character, characterEffect},
                                                           {&m_equipment, equipmentEffect}};
    for (const auto& [group, carrier] : groups) {
        // A missing carrier leaves its group as it was, with a null carrier, which Play tests
        // first. A group with a carrier therefore has at least one source, and `sources.front()`
        // below and in Play relies on that.
        if (!carrier) continue;
        const Ref<AudioSource> existingSource = carrier->Get<AudioSource>();
        *group = {carrier, {existingSource ? existingSource : CreateAudioSource(carrier, {})}};
    }
    // Must follow the loop, since it copies the settings of the group's first source. The new
    // source shares the carrier but forms a group of its own, so CheckPlaySameTime doesn't compare
    // an explosion with the vehicle's other sounds.
    if (vehicleEffect) m_explosion = {vehicleEffect, {CreateAudioSource(vehicleEffect, m_vehicle.sources.front())}};
    if (equipmentEffect)
        m_breaks = {equipmentEffect, {CreateAudioSource(equipmentEffect, m_equipment.sources.front())}};
}

void SoundControl::Init(Ref<Object> bodyObject) {
    m_bodyObject = std::move(bodyObject);
    // The body must be stored first, because Respawn returns at once without it.
    Respawn();
}

// -- positions of the sound sources

static void Attach(const Ref<Object>& carrier, const Ref<Object>& to) {
    if (carrier) carrier->SetParent(to);
}

void SoundControl::Respawn() {
    if (!m_bodyObject) return;
    const Ref<Object> voiceObject = characterVoice ? characterVoice->Host() : nullptr;
    // Death has detached these two, so they may be far from the participant. They go back to its
    // origin.
    for (const Ref<Object>& object : {vehiclePartsEffect, vehicleEffect}) {
        Attach(object, Host());
        if (object) object->SetLocalPosition({});
    }
    Attach(characterEffect, Host());
    Attach(voiceObject, Host());
    // The rider's sounds start at the body instead of the origin. The equipment's carrier is only
    // moved here; neither Respawn nor Death changes its parent.
    for (const Ref<Object>& object : {characterEffect, equipmentEffect, voiceObject})
        if (object) object->SetPosition(m_bodyObject->Position());
}

void SoundControl::Death() {
    if (!m_bodyObject) return;
    Attach(vehiclePartsEffect, {});
    Attach(vehicleEffect, {});
    Attach(characterEffect, m_bodyObject);
    if (characterVoice) Attach(characterVoice->Host(), m_bodyObject);
}

// -- playing sounds

void SoundControl::PlayVehiclePartsEffect(std::string_view bank, int index) {
    PlayVehiclePartsEffect(AudioClipManager::Get(bank, index));
}
void SoundControl::PlayVehicleEffect(std::string_view bank, int index) {
    PlayVehicleEffect(AudioClipManager::Get(bank, index));
}
void SoundControl::PlayExplosion() { Play(m_explosion, AudioClipManager::Get("EXPLOSION_CAR")); }
void SoundControl::PlayCharacterEffect(std::string_view bank, int index) {
    PlayCharacterEffect(AudioClipManager::Get(bank, index));
}
void SoundControl::PlayEquipmentEffect(std::string_view bank, int index) {
    // The index also selects the group: 1 goes to `m_breaks`, and other values, including -1, go
    // to `m_equipment`.
    Play(index == BREAK_SOUND ? m_breaks : m_equipment, AudioClipManager::Get(bank, index));
}
void SoundControl::PlayCharacterVoice(std::string_view bank, int index) {
    PlayCharacterVoice(AudioClipManager::Get(bank, index));
}

void SoundControl::PlayShot(const Ref<AudioClip>& clip, const Ref<AudioSource>& weapon) {
    // The source is made at the first shot, because only then is there a weapon to copy the
    // settings from. Later shots reuse it, whatever their weapon.
    if (!m_shots && characterEffect) {
        m_shots = CreateAudioSource(characterEffect, weapon);
        m_shots->isLooping = false;  // the weapon may be playing a loop
        AudioMixerManager::Instance().SettingMixer(m_shots, AudioMixerType::Weapon);
    }
    AudioMixerManager::Instance().SetWeaponMixerData(1);  // the local player's weapon may have changed the pitch
    PlayIfSoundOn(m_shots, clip);
}

static void PlayClip(const Ref<AudioSource>& source, const Ref<AudioClip>& clip) {
    // Set at each play, so that sources added later by Play go through the same mixer group.
    AudioMixerManager::Instance().SettingMixer(source, AudioMixerType::Background);
    source->clip = clip;
    source->Play();
}

void SoundControl::Play(SourceGroup& group, const Ref<AudioClip>& clip) {
    // A dropped clip isn't queued. If one source of the group is 0.03 s into its clip, the new
    // clip is lost; if the sources are at 0.2 s and 0.5 s, the new clip plays beside them.
    if (!clip || !group.carrier || CheckPlaySameTime(group.sources) || !IsSoundOn()) return;
    auto freeSource =
        std::ranges::find_if(group.sources, [](const Ref<AudioSource>& source) { return !source->IsPlaying(); });
    // With no idle source the group grows by one, modelled on the first. Nothing here shrinks it
    // again, so its size is the largest number of clips that have overlapped.
    if (freeSource == group.sources.end())
        freeSource = group.sources.insert(freeSource, CreateAudioSource(group.carrier, group.sources.front()));
    PlayClip(*freeSource, clip);
}

void SoundControl::PlayCharacterVoice(const Ref<AudioClip>& clip) {
    if (!clip || !characterVoice || !IsSoundOn()) return;
    if (characterVoice->IsPlaying()) characterVoice->Stop();
    PlayClip(characterVoice, clip);
}

bool SoundControl::CheckPlaySameTime(const Sources& list) {
    constexpr float SAME_TIME_SECONDS = 0.06f;  // a sound that follows another one sooner is dropped
    return std::ranges::any_of(
        list, [](const Ref<AudioSource>& source) { return source->IsPlaying() && source->Time() < SAME_TIME_SECONDS; });
}

// Copies the settings but not the clip, which the caller sets before playing. Without a model the
// source keeps its defaults, apart from being positional.
Ref<AudioSource> SoundControl::CreateAudioSource(const Ref<Object>& carrier, const Ref<AudioSource>& model) {
    const Ref<AudioSource> source = carrier->Add<AudioSource>();
    source->is3D = true;  // positional, unless `model` says otherwise
    if (!model) return source;
    source->isLooping = model->isLooping;
    source->playOnShow = model->playOnShow;
    source->is3D = model->is3D;
    source->isMuted = model->isMuted;
    source->minDistance = model->minDistance;
    source->maxDistance = model->maxDistance;
    source->volume = model->volume;
    source->pitch = model->pitch;
    source->uneven = model->uneven;
    return source;
}
