#include "game/presentation/sound/speech.h"

#include <algorithm>
#include <string_view>

#include "core/flag.h"
#include "world/world.h"

static constexpr double ANNOUNCER_PAUSE = 1;  // seconds in which riders stay silent after a line of the announcer
static constexpr double RIDER_PAUSE = 0.5, REMARK_PAUSE = 8;  // seconds from a rider's line to the next line or remark
static constexpr std::string_view ANNOUNCER_BANKS[] = {
    "VOX_INTRO", "VOX_MATCHING", "VOX_SUDDENDEATH", "VOX_FINISH",   "VOX_FINISHHIM",  "VOX_WIN",
    "VOX_LOSE",  "VOX_COMMON",   "VOX_COUNT_DOWN",  "VOX_TUTORIAL", "VOX_COMBO_KILL", "VOX_COMBO_KILL_SP"};
static constexpr std::string_view KILL_LINE_BANKS[] = {"VOX_KILL", "VOX_KILL_SP", "VOX_KILL_ASSIST",
                                                       "VOX_KILL_ASSIST_SP"};
static constexpr std::string_view REMARK_BANKS[] = {
    "VOX_RELOAD",          "VOX_HIT_PC",          "VOX_HIT_PC_SP", "VOX_HIT_NPC_PHASE_1",
    "VOX_HIT_NPC_PHASE_2", "VOX_HIT_NPC_PHASE_3", "VOX_SHOT_HEAD", "VOX_SHOT_HEAD_SP",
    "VOX_SMASH",           "VOX_REGEN_NPC",       "VOX_DIE"};

// Returns the bank in the name of a voice clip, such as "Sounds/VOX_KILL/2", and "" for other sounds.
static std::string_view BankOf(const Ref<AudioClip>& clip) {
    const std::string_view name = clip ? std::string_view(clip->name) : std::string_view();
    const size_t begin = name.find("VOX_");
    return begin == name.npos ? std::string_view() : name.substr(begin, name.find('/', begin) - begin);
}
static bool IsRiderBank(std::string_view bank) {
    return !bank.empty() && std::ranges::count(ANNOUNCER_BANKS, bank) == 0;
}

template <class MustStop>
static void StopLines(MustStop mustStop) {
    for (const Ref<AudioSource>& source : World::Current().All<AudioSource>(HIDDEN_TOO))
        if (source->IsPlaying() && mustStop(BankOf(source->clip))) source->Stop();
}
static void SilenceRiders() { StopLines(IsRiderBank); }

bool Speech::TryBegin(const Ref<AudioClip>& clip) {
    const std::string_view bank = BankOf(clip);
    if (bank.empty()) return true;
    const double now = WorldClock().now, endTime = now + clip->Length();
    if (!IsRiderBank(bank)) {
        SilenceRiders();
        // If one shot kills several enemies, the announcer only says the last number.
        if (bank.starts_with("VOX_COMBO_KILL")) StopLines([bank](std::string_view other) { return other == bank; });
        m_announcerEndTime = std::max(m_announcerEndTime, endTime);
        return true;
    }
    const auto isOneOf = [bank](const auto& banks) { return std::ranges::count(banks, bank) > 0; };
    if (now < m_announcerEndTime + ANNOUNCER_PAUSE) return false;
    if (isOneOf(KILL_LINE_BANKS))
        SilenceRiders();  // so that the victim's cry doesn't drown the line
    else if (now < m_riderEndTime + RIDER_PAUSE || (isOneOf(REMARK_BANKS) && now < m_nextRemarkTime))
        return false;
    m_riderEndTime = endTime;
    m_nextRemarkTime = endTime + REMARK_PAUSE;
    return true;
}
