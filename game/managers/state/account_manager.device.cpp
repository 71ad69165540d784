// Account data saved on the device: identity, flags and progress in the tutorial.
#include "game/managers/state/account_manager.h"

#include <algorithm>

#include "core/log.h"
#include "core/text.h"
#include "game/managers/network/quelto_network.h"
#include "game/net/engine/net_settings.h"
#include "io/preferences.h"

// These texts are the names under which the values are stored. Changing one makes the game lose
// sight of what players have already saved.
static constexpr const char *PLAYER_ID_ENTRY = "accountplayer", *ACCESS_KEY_ENTRY = "accountaccesskey",
                            *EQUIPS_MARKED_ENTRY = "playerprefs_facebook_new_equip",
                            *NEWS_CLOSED_ENTRY = "playerprefs_login_new", *REWARD_GUIDE_ENTRY = "rewardpageguide",
                            *HAS_RATED_ENTRY = "ratepopup", *LAST_ARENA_ENTRY = "LAST_UNLOCK_ARENA_INDEX",
                            *PLAYER_NAME_ENTRY = "QUELTO_NAME", *FIRST_SERVER_ENTRY = "accountserver",
                            *CONNECT_COUNT_ENTRY = "gameconnectcount", *DUE_VIDEO_REWARD_ENTRY = "duevideoreward";
// Stands for a missing key, also in storage. Load treats it as having no account.
static constexpr const char* NO_ACCESS_KEY = "0";
// The position is the step's number, so there must be as many names as elements in
// IsTutoCompleteStep.
static constexpr const char* STEP_KEYS[] = {"step1", "step2", "step3", "step4"};

// -- identity

static std::string Server() { return Settings::Find<NetSettings>("net").checkAddress; }

// Each server has its own account. The first server uses the plain names, since older versions knew only one server.
static std::string KeyForServer(const char* name) {
    const std::optional<std::string> firstServer = Credentials::Get(FIRST_SERVER_ENTRY);
    // As long as no first server is saved, the plain name applies. On another server, its address
    // follows after a space, as in "accountplayer" + " " + address.
    return !firstServer || *firstServer == Server() ? name : name + (" " + Server());
}

void AccountManager::Load() {
    const std::string player = KeyForServer(PLAYER_ID_ENTRY), key = KeyForServer(ACCESS_KEY_ENTRY);
    // The credentials win over the preferences. A missing or unreadable PID ends up as 0, which
    // means no account.
    m_PID = Parse<int64_t>(Credentials::Get(player).value_or(Preferences::GetText(player, "0"))).value_or(0);
    m_isIdentitySaved = true;
    // Earlier versions saved the key in the preferences, which aren't meant for secrets.
    m_AccessKey = Credentials::Get(key).value_or(Preferences::GetText(key, NO_ACCESS_KEY));
    // The old copy is deleted only after the credentials have accepted the key. If that fails, the
    // copy stays and the next Load tries again.
    if (Preferences::Has(key) && Credentials::Set(key, m_AccessKey)) Preferences::Delete(key);
    if (m_AccessKey == NO_ACCESS_KEY) m_PID = 0;  // servers refuse a PID without its key
    // An account found without a first server was read under the plain names, so the current
    // server becomes the first one. Otherwise a later change of server would read the same entries
    // for a different account.
    if (m_PID && !Credentials::Get(FIRST_SERVER_ENTRY) && !Credentials::Set(FIRST_SERVER_ENTRY, Server()))
        Log(ELog::Warning, "The account's server could not be saved");
}

void AccountManager::Save(int64_t pid, const std::string& accessKey) {
    // The values in memory change first, so the session continues with the new identity even if it
    // can't be written.
    m_PID = pid;
    m_AccessKey = accessKey;
    SaveIdentity();
}

// A PID with another account's key would lock the player out for good, so both are written together.
bool AccountManager::SaveIdentity() {
    // With no first server saved yet, these are the plain names. They stay right after the write
    // below, which makes the current server the first one.
    const std::string player = KeyForServer(PLAYER_ID_ENTRY), key = KeyForServer(ACCESS_KEY_ENTRY),
                      pid = std::to_string(m_PID);
    // An existing first server is written back unchanged, since replacing it would change which
    // account the plain names belong to.
    m_isIdentitySaved = Credentials::Set({{FIRST_SERVER_ENTRY, Credentials::Get(FIRST_SERVER_ENTRY).value_or(Server())},
                                          {player, pid},
                                          {key, m_AccessKey}});
    // The preferences receive the PID but not the key, and only after success, so a failed write
    // leaves the earlier PID there.
    if (m_isIdentitySaved)
        Preferences::Set(player, pid);
    else
        Log(ELog::Error, "The account could not be saved: the next start will not find it.");
    return m_isIdentitySaved;
}

void AccountManager::ForgetAccount() {
    // Both stores are cleared, because Load falls back on the preferences when the credentials
    // have no entry. The first server stays saved, so the names of other servers' accounts remain
    // valid.
    for (const std::string& name : {KeyForServer(PLAYER_ID_ENTRY), KeyForServer(ACCESS_KEY_ENTRY)}) {
        Credentials::Delete(name);
        Preferences::Delete(name);
    }
    // Reading the emptied entries resets the PID to 0 and the key to "0" in memory.
    Load();
}

// -- flags and counters

int32_t AccountManager::GameConnectCount() {
    // Read from the device on first use, then kept in memory. A count of 0 is read again each
    // time, which does no harm.
    if (m_GameConnectCount <= 0) m_GameConnectCount = Preferences::GetInt(CONNECT_COUNT_ENTRY);
    return m_GameConnectCount;
}
void AccountManager::GameConnectCount(int32_t count) {
    m_GameConnectCount = count;
    Preferences::Set(CONNECT_COUNT_ENTRY, count);
}

bool AccountManager::IsLoginNews() const {
    const std::optional<DateTime> lastClosedTime = Preferences::GetPastTime(NEWS_CLOSED_ENTRY);
    // Calendar days in local time count, not 24 hours: news closed at 23:50 is back at 00:10.
    return !lastClosedTime || lastClosedTime->Date() < DateTime::LocalNow().Date();
}
void AccountManager::IsLoginNews(bool value) {
    // Passing true does nothing. Closed news returns only with a new day.
    if (!value) Preferences::Set(NEWS_CLOSED_ENTRY, DateTime::LocalNow().ToText());
}

bool AccountManager::FacebookUserNewEquipInit() const { return Preferences::GetInt(EQUIPS_MARKED_ENTRY) != 0; }
void AccountManager::FacebookUserNewEquipInit(bool value) { Preferences::Set(EQUIPS_MARKED_ENTRY, int(value)); }
bool AccountManager::RewardPageGuide() const { return Preferences::GetInt(REWARD_GUIDE_ENTRY) != 0; }
void AccountManager::RewardPageGuide(bool value) { Preferences::Set(REWARD_GUIDE_ENTRY, int(value)); }
bool AccountManager::RatePopup() const { return Preferences::GetInt(HAS_RATED_ENTRY) != 0; }
void AccountManager::RatePopup(bool value) { Preferences::Set(HAS_RATED_ENTRY, int(value)); }
// Negative values are raised to 0 on reading as well as on writing, so an index of -1 already on
// the device is harmless.
int32_t AccountManager::LastUnlockArenaIndex() { return std::max(0, Preferences::GetInt(LAST_ARENA_ENTRY)); }
void AccountManager::LastUnlockArenaIndex(int32_t index) { Preferences::Set(LAST_ARENA_ENTRY, std::max(0, index)); }
std::string AccountManager::Name() { return Preferences::GetText(PLAYER_NAME_ENTRY); }
void AccountManager::Name(const std::string& name) { Preferences::Set(PLAYER_NAME_ENTRY, name); }

// -- the last video's reward

// `end` counts in whole seconds, because a restarted server may have lost the fraction.
static std::string DescribeReward(int64_t pid, int32_t number, DateTime end) {
    // PID 42, number 3 and an end at second 1700000000 give "42 3 1700000000". With the PID in the
    // text, a reward earned by another account doesn't match.
    return std::to_string(pid) + " " + std::to_string(number) + " " + std::to_string(end.UnixSeconds());
}
void AccountManager::SaveDueVideoReward(int32_t number, DateTime end) {
    // There is a single entry, so a newer reward replaces one that is still waiting.
    Preferences::Set(DUE_VIDEO_REWARD_ENTRY, DescribeReward(m_PID, number, end));
}
bool AccountManager::IsVideoRewardDue(int32_t number, DateTime end) const {
    return Preferences::GetText(DUE_VIDEO_REWARD_ENTRY) == DescribeReward(m_PID, number, end);
}
// Tells only that an entry exists, for whichever account. IsVideoRewardDue checks whose it is.
bool AccountManager::HasDueVideoReward() { return Preferences::Has(DUE_VIDEO_REWARD_ENTRY); }
void AccountManager::ForgetDueVideoReward() { Preferences::Delete(DUE_VIDEO_REWARD_ENTRY); }

// -- the tutorial

void AccountManager::LoadTutorial() {
    const auto readSteps = [this](const Value& savedSteps) {
        // A step that is missing from the file or isn't a bool keeps its present value, so a file
        // with fewer steps still loads.
        for (size_t i = 0; i < IsTutoCompleteStep.size(); ++i)
            if (const std::optional<bool> isDone = savedSteps[STEP_KEYS[i]].As<bool>()) IsTutoCompleteStep[i] = *isDone;
    };
    LogExceptions([&] { m_tutorialFile.Load(readSteps); });  // logs and ignores a damaged file
}

bool AccountManager::CompletedTutorial() const {
    return std::ranges::all_of(IsTutoCompleteStep, [](bool isDone) { return isDone; });
}
// Steps count from 0 to 3. Any other number, also a negative one, makes at() throw
// std::out_of_range.
bool AccountManager::CompletedTutorial(int step) const { return IsTutoCompleteStep.at(size_t(step)); }

void AccountManager::SetTutorial(int step, bool isDone) {
    // The server hears only of completed steps. Setting a step back to false changes just the
    // device.
    if (isDone) QueltoNetwork::Instance().NotifyTutorialStep(uint8_t(step));
    IsTutoCompleteStep.at(size_t(step)) = isDone;
    SaveTutorial();
}

void AccountManager::SetAllCompletedTutorial() {
    for (size_t step = 0; step < IsTutoCompleteStep.size(); ++step) {
        // Each step is reported, even one completed earlier, while the file is written once after
        // the loop.
        QueltoNetwork::Instance().NotifyTutorialStep(uint8_t(step));
        IsTutoCompleteStep[step] = true;
    }
    SaveTutorial();
}

void AccountManager::SaveTutorial() {
    m_tutorialFile.Save([this] {
        Value::Record steps;
        // All steps are written each time, under the same names that LoadTutorial looks up.
        for (size_t i = 0; i < IsTutoCompleteStep.size(); ++i) steps.emplace_back(STEP_KEYS[i], IsTutoCompleteStep[i]);
        return steps;
    });
}
