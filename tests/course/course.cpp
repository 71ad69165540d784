/*
 * Runs a match for a test and turns it into text for comparison. BeginMatch opens the match, picks
 * the fighters and then creates the recorder, so it must come before any action or recording.
 * Record resets the random seed, performs an action, watches the frames that follow and appends
 * events, screen changes and differences in the server's values to one text. At the end of the
 * test, that text is parsed beside the recorded one, so that measured values within a tolerance
 * don't count as changes.
 */
#include "tests/course/course.h"

#include "core/random.h"
#include "game/battle/display/panel_ingame_profile.h"
#include "game/battle/vehicle/land_manager.h"
#include "game/battle/vehicle/vehicle_move_area.h"
#include "game/kit/highlight.h"
#include "game/presentation/audio_manager.h"

namespace {
// A line with measured values, which are all numbers with a decimal point.
struct MeasuredLine {
    struct Value {
        float number = 0;
        bool isStrict = false;    // compared more strictly: durations, for example, vary less than places
        bool isOnScreen = false;  // true for a widget's position
    };
    std::string line, pattern;  // pattern: heading and line, with "~" in place of each value
    std::vector<Value> values;

    // Lines with different numbers of values are not near. A duration of 2.0 s may become 2.4 s,
    // as 20% of the larger is 0.48, while 0.5 s and 0.7 s differ by more than the 0.15 allowed. A
    // widget's place may shift by 1.0 wherever it is, because its scale is fixed at 5.
    bool IsNear(const MeasuredLine& other) const {
        return std::ranges::equal(values, other.values, [](const Value& a, const Value& b) {
            const float scale = a.isOnScreen ? 5 : std::max(std::abs(a.number), std::abs(b.number));
            return std::abs(a.number - b.number) <= std::max(a.isStrict ? 0.15f : 0.35f, scale * 0.2f);
        });
    }
};
}  // namespace

static std::vector<MeasuredLine> ParseMeasuredLines(const std::string& text) {
    std::vector<MeasuredLine> lines;
    std::string heading;
    std::map<std::string, int> headingCounts;  // how often each has occurred
    for (const std::string& line : Split(text, "\n")) {
        // Lines with less than four spaces of indentation start a section. Its number keeps
        // repeated sections apart: the second "left" becomes "left2", so that its lines are not
        // paired with those of the first.
        if (!line.starts_with("    ")) heading = line + std::to_string(++headingCounts[line]);
        MeasuredLine entry{.line = line, .pattern = heading};
        const auto isNumeric = [&](size_t i) { return i < line.size() && (std::isdigit(line[i]) || line[i] == '.'); };
        for (size_t at = 0; at < line.size();) {
            const size_t begin = at;
            if (line[at] == '-' && isNumeric(at + 1)) ++at;
            while (isNumeric(at)) ++at;
            const std::string number = line.substr(begin, at - begin), prefix = line.substr(0, begin);
            const bool isDuration = line.substr(at, 2) == " s" && !prefix.ends_with("at ") && !prefix.ends_with("to ");
            const bool isRatio = prefix.ends_with("alpha ") || prefix.ends_with("volume ");
            // A widget's place is followed by its size, as in "(3.5 -8.0 3.1×3.1)".
            const size_t openBracket = prefix.rfind('('), closingBracket = line.find(')', at);
            // In the example, 3.5 and -8.0 count as the place, because a space follows them and a
            // × comes before the bracket closes. Both 3.1 are sizes, whose tolerance depends on
            // their own value.
            const bool isOnScreen = openBracket != line.npos && prefix.find(')', openBracket) == line.npos &&
                                    line.find("×", at) < closingBracket && line.substr(at, 1) == " ";
            if (number.size() > 2 && number.find('.') != std::string::npos)
                entry.values.push_back({std::stof(number), isDuration || isRatio, isOnScreen}), entry.pattern += "~";
            else
                at = std::max(at, begin + 1), entry.pattern += line.substr(begin, at - begin);
        }
        lines.push_back(std::move(entry));
    }
    return lines;
}
// Replaces measured values by the recorded ones if they are nearly equal, so that small differences are not reported.
static std::string ReuseRecordedValues(const std::string& newText, const std::string& recordedText) {
    std::multimap<std::string, MeasuredLine> recordedLines;
    for (MeasuredLine& line : ParseMeasuredLines(recordedText)) recordedLines.emplace(line.pattern, std::move(line));
    std::string text;
    for (const MeasuredLine& line : ParseMeasuredLines(newText)) {
        const auto [begin, end] = recordedLines.equal_range(line.pattern);
        const auto nearLine = std::find_if(begin, end, [&](const auto& entry) { return entry.second.IsNear(line); });
        text += (text.empty() ? "" : "\n") + (nearLine == end ? line.line : nearLine->second.line);
        // A recorded line serves one new line. If an event now happens twice, the second keeps its
        // own values instead of borrowing the same ones again.
        if (nearLine != end) recordedLines.erase(nearLine);
    }
    return text;
}

void CompareWithRecording(std::string text) {
    std::string name = Lower(testing::UnitTest::GetInstance()->current_test_info()->name());
    std::ranges::replace(name, '/', '_');
    const Path file = "tests/course/" + name + ".txt";
    const std::string recordedText = ToText(Files::Read(file).value_or(Bytes()));
    text = ReuseRecordedValues(text, recordedText);
    // Near values have been put back already, so that small variations don't show up in the
    // rewritten file. Any value of SEEN will do, even an empty one.
    if (std::getenv("SEEN")) return void(Files::Replace(file, AsBytes(text)));
    EXPECT_EQ(text, recordedText) << "If this is intended, run SEEN=write build/test_course and read the difference.";
}

void SeedEachFrame(World& world, uint32_t& frame) {
    world.OnInput.Add(nullptr, [&frame](float seconds) {
        // The frame's number is the seed. When Record sets the counter to 0, the seeds 1, 2, 3 and
        // so on come again, however many random numbers earlier actions used up.
        if (seconds > 0) Random::Seed(++frame);
    });
}

Course::Course() {
    SeedEachFrame(*home.world, m_frame);
    account.freeChests.nextCharge = home.now + TimeSpan::OfSeconds(1e6);  // a free chest would hide the start button
    account.firstName = "Robin";
    account.Record(101).WinCnt = 1;  // else the first victory would open a lesson on chests
    Highlight::SetDone("TUTO_SHIELD");
    MutableRow(DataManager::GetRefArena(101)).PlayingTime = 9000;
    home.Configure("SupplyBoxRegenCount", "0");
    home.servers.lobby.OpenRoom = [this, open = home.servers.lobby.OpenRoom](auto& players, int32_t arena, auto mode) {
        Random::Seed(2);  // the other fighters must not depend on earlier tests
        const int64_t room = open(players, arena, mode);
        const auto& fighters = home.servers.battles.Find(room)->fighters;
        for (const auto& fighter : fighters) {
            if (fighter->account) continue;
            fighter->account = &m_othersAccount;
            fighter->allowsSubstitute = false;
            fighter->equips = fighters[0]->equips;
            fighter->hp = fighter->maxHP = fighters[0]->maxHP;
            // Comes last, so that an override can change the equipment just copied. Although Arm
            // is virtual, the constructor may refer to it, since the call happens when a room
            // opens and the derived object is complete.
            Arm(*fighter);
        }
        return room;
    };
}

void Course::BeginMatch(bool isCrownMode) {
    OpenLobby();
    const PanelBattle& panel = *home.screen;
    StartMatch(isCrownMode                      ? panel.BtnStartSelectCrown
               : panel.BtnStartKill->IsActive() ? panel.BtnStartKill
                                                : panel.BtnStartSelectKill);
    // A fatal failure within StartMatch ends that function, not this one. Without the exception,
    // the code below would go on without a match.
    if (HasFatalFailure()) throw std::runtime_error("No match");
    AudioManager::Instance().Init();
    me = Battle().Find(account.PID);
    for (const auto& fighter : Battle().fighters) {
        // The player must be known by now, as teams are compared with his. The lowest slot wins in
        // any order: among enemies in slots 4, 3 and 5, the one in 3 is chosen.
        Fighter*& teamFighter = fighter->team == me->team ? mate : enemy;
        if (fighter.get() != me && (!teamFighter || fighter->slot < teamFighter->slot)) teamFighter = fighter.get();
        if (fighter.get() != me && fighter->team == me->team)  // out of the player's way
            Battle().Move(*fighter, fighter.get() == mate ? -130.f : 130.f, me->team == ETeam::A ? -170.f : 170.f);
    }
    Run(10);
    recorder.emplace(*home.world);
    ResetSeedAndPlace();
}

void Course::ResetSeedAndPlace() {
    Random::Seed(1);
    const NetworkPlayer& player = *GameManager::Instance().Player;
    if (player.IsDeath || player.IsRunning) return;
    player.Vehicle->PlayFixed();
    player.Vehicle->SetPos(LandManager::Instance().GetMoveArea(player.Vehicle->AreaName)->GetFarPosition3D(0.5f));
    player.Vehicle->DriveOn();
}

void Course::Hit(Fighter& attacker, Fighter& victim, EEquipSlot slot, int32_t weapon, CommonDefine::eDamageParts part) {
    using enum CommonDefine::eDamageParts;
    // The caller's part counts for hits on the vehicle alone; armor and shield both become hits on
    // the body.
    if (slot != EEquipSlot::Vehicle) part = slot == EEquipSlot::Helmet ? CHAR_HEAD : CHAR_BODY;
    const Vector3 at = GameManager::Instance().FindPlayer(victim.PID)->_position();
    // Otherwise a fighter who is still protected might not be hurt.
    victim.protectedUntil = {};
    Battle().Hit(attacker, {.WeaponID = weapon ? weapon : attacker.EquipIn(EEquipSlot::Weapon1)->ID,
                            .HitTarget = EHitTarget::Player,
                            .VictimPID = victim.PID,
                            .HitEquipID = victim.EquipIn(slot)->ID,
                            .HitPos = {at.x, at.y + 10, at.z},
                            .PartsID = int32_t(part)});
}

void Course::HitUntil(Fighter& attacker, Fighter& victim, EBattlePlayerState state) {
    // No frames run between the hits, and a victim already in the state gets none. The limit turns
    // hits without effect into a failed test instead of an endless loop.
    for (int hit = 0; hit < 300 && victim.state != state; ++hit) Hit(attacker, victim);
    EXPECT_EQ(victim.state, state);
}

void Course::WriteScreenChanges() {
    if (const std::string changes = recorder->ScreenChanges(); !changes.empty()) Write("  on the screen" + changes);
}

void Course::Record(const std::string& name, const std::function<void()>& action, float seconds) {
    Random::Seed(1);
    m_frame = 0;
    const auto oldHealth = HealthAndDurability();
    recorder->Begin();
    action();
    Watch(seconds);
    Write(name + recorder->TakeEvents());
    WriteScreenChanges();
    // Skips unchanged values and those that were missing before, such as a fighter who has just
    // appeared. Health from 100 to 70 gives -30, from 70 to 100 gives +30.
    for (const auto& [what, health] : HealthAndDurability())
        if (const auto oldEntry = oldHealth.find(what); oldEntry != oldHealth.end() && oldEntry->second != health)
            Write(Format("  {0} {1}{2}", what, health > oldEntry->second ? "+" : "", health - oldEntry->second));
}

void Course::Watch(float seconds) {
    int frame = 0;
    for (float elapsed = 0; elapsed < seconds; elapsed += home.FRAME, ++frame) {
        Run(home.FRAME);
        recorder->OnFrame();
        if (elapsed < 0.5f || frame % 6 == 0) recorder->Observe();  // more often at first: some things flash
    }
}

void Course::RecordResult() {
    const auto isShown = [] { return bool(PrefabManager::Shown<PanelIngameResult>()); };
    Record("the end", [&] {
        // Each call watches one frame and so stays within the first half second of Watch, where
        // every frame is observed. After 9000 frames the wait ends even without a result.
        for (int frame = 0; frame < 9000 && !isShown(); ++frame) Watch(home.FRAME);
    });
}

void Course::WriteRemainingChanges() {
    for (const Ref<NetworkPlayer>& player : GameManager::Instance().EnemyList)
        if (!player->IsDeath)
            PanelIngameProfile::Instance().EnemyRegen(player->ID);  // hides the enemy's health bar at once
    // Gives passing effects 9 seconds to end, so that they aren't reported as remaining.
    Run(9);
    const std::string changes = recorder->RemainingChanges();
    if (!changes.empty()) Write("  remains" + changes);
    ResetSeedAndPlace();
}

std::map<std::string, int32_t> Course::HealthAndDurability() {
    std::map<std::string, int32_t> values;
    for (const auto& fighter : Battle().fighters) {
        const Ref<NetworkPlayer> player = GameManager::Instance().FindPlayer(fighter->PID);
        if (!player) continue;
        const std::string name = SceneRecorder::NameOf(*player) + "'s ";
        values[name + "health"] = fighter->hp;
        for (const CBattleEquipInfo& item : fighter->equips)
            for (const CEquipStatInfo& stat : item.Stats)
                if (stat.Type == EEquipStat::Durability) values[name + std::string(::NameOf(item.Slot))] = stat.Value;
    }
    return values;
}
