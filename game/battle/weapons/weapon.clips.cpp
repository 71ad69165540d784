// A weapon's animation clips and sounds, and how long they last.
#include <algorithm>
#include <cmath>

#include "core/random.h"
#include "game/battle/game_manager.h"
#include "game/battle/player/network_player.h"
#include "game/battle/player/sound_control.h"
#include "game/battle/weapons/weapon.h"
#include "game/foundation/sound_switch.h"
#include "game/managers/network/quelto_network_extension.h"
#include "game/presentation/audio_manager.h"
#include "game/presentation/sound/audio_mixer_manager.h"
#include "game/refdata/data_manager.h"

using namespace CommonDefine;
using namespace QueltoNetworkExtension;
using NORQ::ReferenceTable::DataManager;

// Returns the state's first row or a random one; null if there is none.
template <class Row>
static const Row* PickRow(const std::vector<Row>& rows, Weapon::State state, bool isRandom, int* index = nullptr) {
    // Collects the matches first, so the index counts only rows of this state. With rows SHOOT,
    // READY, SHOOT, choosing the last one for SHOOT gives index 1, not 2.
    std::vector<const Row*> matchingRows;
    for (const Row& row : rows)
        if (row.state == state) matchingRows.push_back(&row);
    if (matchingRows.empty()) return nullptr;
    const int chosenIndex = isRandom ? Random::Int(0, int(matchingRows.size())) : 0;
    if (index) *index = chosenIndex;
    return matchingRows[size_t(chosenIndex)];
}

// -- table times, in milliseconds

int Weapon::TableTime(int32_t CRefWeapon::*column) const {
    // A weapon without a row borrows row 0. If that is missing too, the time is one second.
    const CRefWeapon* row = m_rows.weapon ? m_rows.weapon : DataManager::GetRefWeapon(0);
    return row ? row->*column : 1000;
}

// The player's equipment overrides the table. A missing stat counts as 1.
int Weapon::StatOrTableTime(const Ref<NetworkPlayer>& player, EEquipStat stat, int32_t CRefWeapon::*column) const {
    const CBattleEquipInfo* item = FindEquip(player, serverWeaponID);
    // The minimum of 1 matters to PlayAnimByTime, which takes 0 seconds to mean the clip's own
    // length.
    return item ? std::max(GetValue(&item->Stats, stat), 1) : TableTime(column);
}

const CBattleEquipInfo* Weapon::FindEquip(const Ref<NetworkPlayer>& player, int32_t id) {
    return player ? player->FindEquip(id) : nullptr;
}

float Weapon::GetRefShootingDelay(const Ref<NetworkPlayer>& player) const {
    return float(StatOrTableTime(player, EEquipStat::ShootingDelay, &CRefWeapon::ShootingDelay));
}

float Weapon::GetRefReloadCooltime(const Ref<NetworkPlayer>& player) const {
    return float(StatOrTableTime(player, EEquipStat::ReloadCooltime, &CRefWeapon::ReloadCooltime));
}

float Weapon::GetRefReadyDelay() const { return float(TableTime(&CRefWeapon::ReadyCooltime)); }

float Weapon::GetShootingDelayPlusAniTime(const Ref<NetworkPlayer>& player) const {
    // Adds the clip's unstretched length. A clip of 0.5 seconds and a delay of 800 give 1.3
    // seconds.
    return GetAnimLength(State::SHOOT) + GetRefShootingDelay(player) * 0.001f;
}

// -- clips

std::string Weapon::GetAnimClip(State state, RandomClip isRandom) const {
    int index = 0;
    const AnimInfo* row = PickRow(m_weaponAnim, state, isRandom, &index);
    if (!row) return {};
    if (isRandom) OnRandomClip(index);
    return row->clip;
}

Ref<ClipState> Weapon::GetAnimState(State state) const {
    // Looks up the state's first clip, so GetAnimLength measures that one even if a random clip is
    // playing.
    return m_animaion ? m_animaion->State(GetAnimClip(state)) : Ref<ClipState>();
}

float Weapon::GetAnimLength(State state) const {
    const Ref<ClipState> clip = GetAnimState(state);
    return clip ? clip->Length() : 0;
}

float Weapon::SetUpClip(std::string_view clip, float speed, float startTime) const {
    const Ref<ClipState> state = m_animaion && !clip.empty() ? m_animaion->State(clip) : Ref<ClipState>();
    // A result of 0 tells callers that nothing was set up. PlayAnim relies on this before it uses
    // m_animaion, and the division below needs a speed other than 0.
    if (!state || speed == 0) return 0;
    state->time = speed < 0 && startTime <= 0 ? state->Length() : startTime;  // backward: starts at the end
    state->speed = speed;
    // This is the time for the whole clip, even if startTime skips a part. A clip of 2 seconds at
    // speed -0.5 starts at 2 and takes 4 seconds.
    return state->Length() / std::abs(speed);
}

float Weapon::PlayAnim(std::string_view clip, float speed, float startTime) {
    const float seconds = SetUpClip(clip, speed, startTime);
    if (seconds > 0) m_animaion->Play(clip);
    return seconds;
}

float Weapon::PlayAnim(State state, float speed, float startTime, RandomClip isRandom) {
    return PlayAnim(GetAnimClip(state, isRandom), speed, startTime);
}

float Weapon::PlayAnimByTime(State state, float seconds, float startTime, RandomClip isRandom) {
    // Chooses the clip once and then plays it by name. A second random choice could return another
    // clip, whose length wouldn't fit the speed calculated here.
    const std::string clip = GetAnimClip(state, isRandom);
    const Ref<ClipState> clipState = m_animaion && !clip.empty() ? m_animaion->State(clip) : Ref<ClipState>();
    if (!clipState) return 0;
    const float length = clipState->Length();
    if (seconds <= 0) seconds = length;
    if (length <= 0 || seconds <= 0) return 0;
    // A clip of 1.5 seconds that must last 0.5 runs at speed 3. The sound rows store this speed
    // until PlaySound reads it, so the clip has to be started before its sound.
    SetAudioSpeed(state, length / seconds);
    PlayAnim(clip, length / seconds, startTime);
    return seconds;
}

// Plays the state's clip at 0.1 to 2 times `defaultSpeed`: faster if the shooting delay of the player's equipment is
// shorter than the table's. Without this equipment, plays at normal speed, backward if `defaultSpeed` is negative.
float Weapon::AnimationSpeed(State state, float defaultSpeed, float startTime, LengthOnly isLengthOnly) {
    const CRefWeapon* row = DataManager::GetRefWeapon(m_weaponType);
    const float tableDelay = row && row->ShootingDelay ? float(row->ShootingDelay) : GetAnimLength(state);
    const Ref<NetworkPlayer> player = Player();
    const CBattleEquipInfo* item = FindEquip(player, serverWeaponID);
    // The equipment may be listed under the ID of the table row instead of the server's ID.
    if (!item) item = FindEquip(player, ID());
    // Without equipment, only the sign of `defaultSpeed` counts.
    float speed = defaultSpeed < 0 ? -1.f : 1.f;
    if (item && tableDelay > 0) {
        // The player can't be null here, because FindEquip finds no item without one.
        const int delay = GetValue(GetStats(player->EquipInfos, item->Slot, serverWeaponID), EEquipStat::ShootingDelay);
        // With a table delay of 1000, a delay of 600 gives 2 - 0.6 = 1.4 times the default speed,
        // and 1500 gives 0.5. A delay of 2500 would give -0.5 and reverse the clip, so the factor
        // stops at 0.1.
        speed = std::max(2 - float(std::max(delay, 1)) / tableDelay, 0.1f) * defaultSpeed;
    }
    const std::string clip = GetAnimClip(state);
    // The length-only call doesn't start the clip, but it still sets the clip's time and speed.
    const float seconds = isLengthOnly ? SetUpClip(clip, speed, startTime) : PlayAnim(clip, speed, startTime);
    if (const Ref<GameManager> battle = Battle()) battle->PullAnimationTime = seconds;
    return seconds;
}

float Weapon::PlayReloadAndGetTime(RandomClip isRandom, float startTime) {
    if (!m_rows.weapon || !StretchesClips()) return PlayAnim(State::RELOAD, 1, startTime, isRandom);
    return PlayAnimByTime(State::RELOAD, GetRefReloadCooltime(Player()) * 0.001f, startTime, isRandom);
}

// The idle clip doesn't move all parts that other clips move, but the end of the ready clip has them in place.
void Weapon::RestorePose() {
    constexpr float BACKWARD = -1;  // begins at the end
    // A positive duration also proves that m_animaion exists.
    if (IsInHand() && PlayAnim(State::READY, BACKWARD) > 0) m_animaion->ApplyPose();
}

// -- sounds

const Weapon::ClipInfo* Weapon::GetAudioClip(State state, RandomClip isRandom) const {
    return IsSoundOn() ? PickRow(m_weaponAudio, state, isRandom) : nullptr;
}

Ref<AudioClip> Weapon::GetAudioVOXClip(State state, RandomClip isRandom) const {
    const ClipInfo* row = IsSoundOn() ? PickRow(m_weaponVOXAudio, state, isRandom) : nullptr;
    return row ? row->clip : Ref<AudioClip>();
}

void Weapon::PlaySound(State state, RandomClip isRandom, Looping isLooping) {
    const ClipInfo* row = GetAudioClip(state, isRandom);
    if (!row || !row->clip || !m_audioSource) return;
    // Rows that don't follow the clip's speed set the mixer to 1, so that the speed of an earlier
    // sound doesn't carry over.
    if (m_audioSource->group) AudioMixerManager::Instance().SetWeaponMixerData(row->isSpeed ? row->speed : 1);
    // Returns before the source's clip and looping are changed. StopSound(State) compares that
    // clip, so it doesn't recognize a shot played this way.
    if (state == State::SHOOT && !isLooping) return m_audioSource->PlayOnce(row->clip);
    m_audioSource->isLooping = isLooping;
    m_audioSource->clip = row->clip;
    m_audioSource->Play();
}

void Weapon::PlayShotOfOthers(State state) {
    const ClipInfo* row = GetAudioClip(state, FIRST_CLIP);
    // Without a holder's SoundControl, the weapon's own source plays the shot.
    if (!Holder || !Holder->SoundControl) return PlaySound(state);
    if (row && row->clip && m_audioSource) Holder->SoundControl->PlayShot(row->clip, m_audioSource);
}

void Weapon::PlayVOXSound(State state, RandomClip isRandom, bool isPositional) {
    const Ref<AudioClip> line = IsMute ? Ref<AudioClip>() : GetAudioVOXClip(state, isRandom);
    if (!line) return;
    if (!isPositional) {
        AudioManager::Instance().PlayAudioClip(line, AudioType::Voice);
    } else if (m_audioSource) {
        // Takes over the source that also plays the weapon's sounds, so the voice comes from the
        // weapon.
        m_audioSource->clip = line;
        m_audioSource->Play();
    }
}

void Weapon::SetAudioSpeed(State state, float speed) {
    // Changes all rows of the state, because PlaySound may choose any of them at random.
    for (ClipInfo& row : m_weaponAudio)
        if (row.state == state) row.speed = speed;
}

void Weapon::StopSound() {
    if (m_audioSource) m_audioSource->Stop();
    // The weapon's clips may also be playing through the manager, which stopping the weapon's own
    // source doesn't reach.
    for (const ClipInfo& row : m_weaponAudio)
        if (row.clip) AudioManager::Instance().StopAudioClip(row.clip, AudioType::None);
}

void Weapon::StopSound(State state) {
    // Comparing the clips spares a sound of another state that has taken over the source since.
    for (const ClipInfo& row : m_weaponAudio)
        if (m_audioSource && row.state == state && row.clip && m_audioSource->clip == row.clip) m_audioSource->Stop();
}
