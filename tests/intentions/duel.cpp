/*
 * Plays a match from both ends: the fighters' records on the practice servers are changed
 * directly, while the player acts through the view and touches in the client. Run and the touch
 * methods let time pass through Until, which steps the client frame by frame, so scene changes are
 * followed by some frames in which the client can catch up. TryEachWeapon ties this together: it
 * equips a weapon, runs the test's action and waits until the player is idle again. Shoot judges a
 * hit by the enemy's health on the server.
 */
#include "tests/intentions/duel.h"

#include "game/battle/display/damage_numbers.h"
#include "game/battle/input_controller.h"
#include "game/presentation/audio_manager.h"
#include "game/rules/positions.h"
#include "tests/platform/env_number.h"

std::unique_ptr<Duel> DuelTest::s_duel;

Duel::Duel(const Device& testDevice, int boxesPerWave, const std::function<void(Fighter&)>& arm) : device(testDevice) {
    KeepStartButtonFree();
    account.Record(101).PlayCnt = 3;  // newcomers would get hints, with a sound
    for (CEquipInfo& item : account.equips) item.Level = LEVEL;
    MutableRow(DataManager::GetRefArena(101)).PlayingTime = 9000;
    MutableRow(DataManager::GetRefWeaponLVup(WEAKENGUN, LEVEL)).EffectDuration1 = 100;  // bombs explode at once
    AddDownloadableBundles(BuiltContent::Folder());
    home.Configure("SupplyBoxRegenCount", std::to_string(boxesPerWave));
    // The capture named open copies the old handler before the new one replaces it, so the wrapper
    // calls the old one and not itself.
    home.servers.lobby.OpenRoom = [this, arm, open = home.servers.lobby.OpenRoom](auto& players, int32_t arena,
                                                                                  auto mode) {
        int64_t roomID = open(players, arena, mode);
        // Opens one more room if the first fighter is on the wrong team. There is no third try;
        // the EXPECT_EQ on the team reports it if the second room doesn't fit either.
        if (home.servers.battles.Find(roomID)->fighters[0]->team != device.team) roomID = open(players, arena, mode);
        for (auto& fighter : home.servers.battles.Find(roomID)->fighters)
            if (!fighter->account) {
                fighter->account = &m_othersAccount;
                fighter->allowsSubstitute = false;
                if (arm) arm(*fighter);
            }
        return roomID;
    };
    AudioManager::Instance().Init();  // as at the start of the game; only positional sounds work without it
    OpenLobby();
    StartMatch(home.screen->BtnStartKill);
    me = Battle().Find(account.PID);
    EXPECT_EQ(me->team, device.team);
    for (auto& fighter : Battle().fighters)
        if (fighter->team != me->team)
            otherEnemy = std::exchange(enemy, &*fighter);
        else if (&*fighter != me)
            mate = &*fighter;
    Run(3);
}

void Duel::Run(float seconds) {
    Until([] { return false; }, seconds);
}
// Checks the condition before each frame and once more at the end, so a condition that already
// holds costs no time. The half frame taken off the limit keeps rounding errors from adding a
// frame: 1 s at 20 frames per second has its limit at 0.975 s, which gives 20 frames and not 21.
bool Duel::Until(const std::function<bool()>& isDone, float seconds) {
    const float frameSeconds = 1.0f / float(device.framesPerSecond);
    for (float elapsed = 0; elapsed < seconds - frameSeconds / 2 && !isDone(); elapsed += frameSeconds) {
        WaitForModels(*home.world);
        home.world->Step(frameSeconds);
    }
    return isDone();
}

void Duel::Refresh() {
    DateTime::SetClock([this] { return home.now; });  // tests/beginning.cpp sets another clock before each test
    Release();
    // The client may still show a fighter as dead when the server has revived it, so both must
    // agree.
    const auto areAllAlive = [this] {
        return std::ranges::all_of(Battle().fighters, [this](const auto& fighter) {
            return fighter->IsAlive() && !PlayerOf(*fighter)->IsDeath;
        });
    };
    if (!areAllAlive() && Until(areAllAlive, 20)) Run(4);  // until the spawn protection ends
    Run(2);
    for (const auto& fighter : Battle().fighters) {
        fighter->hp = fighter->maxHP = FULL_HEALTH;
        fighter->protectedUntil = {};
        fighter->dodgeGauge = 100;
        if (fighter->isShieldUp) Battle().SetShieldUp(*fighter, false);
        // The others stand behind their lanes. Otherwise the player's vehicle would evade teammates in the middle of a
        // shot, and enemies would get into the way of shots at the one that the test uses.
        constexpr float BEHIND_LANE = 260;
        if (&*fighter != me) Battle().Move(*fighter, 0, fighter->team == ETeam::A ? -BEHIND_LANE : BEHIND_LANE);
    }
    // After a hit, the mind gun can't be put away for some seconds.
    Until([] { return !OwnPlayer().IsImmobile() && !HeldWeapon().IsLocked(); }, 8);
    Vehicle().DriveOn();
}

// Replaces the item in the server's record and in the client's list, then builds the weapon in the
// client, waits until it has loaded and takes it in hand. A failed ASSERT_TRUE only leaves Equip,
// so callers must check HasFatalFailure before they go on.
void Duel::Equip(int32_t id) {
    const bool isThrown = DataManager::GetRefWeapon(id)->WeaponType == int(EWeaponType::Throw);
    const CommonDefine::eCombatType slot = isThrown ? WEAPON_3 : WEAPON_1;
    const EEquipSlot equipSlot = isThrown ? EEquipSlot::ThrowWeapon : EEquipSlot::Weapon1;
    const CBattleEquipInfo item = Practice::BattleEquips({{id, EEquipType::Weapon, equipSlot, LEVEL, 100}})[0];
    for (std::vector<CBattleEquipInfo>* equips : {&me->equips, &OwnPlayer().EquipInfos}) {
        std::erase_if(*equips, [&](const CBattleEquipInfo& equip) { return equip.Slot == equipSlot; });
        equips->push_back(item);
    }
    WeaponSystem& system = *Game().hands.m_weaponSystem;
    // Kept to tell the new weapon from the old one when the same ID is equipped again, as on a
    // second try. By the ID alone, hasLoaded would be true too early.
    const Ref<Weapon> oldWeapon = system.GetWeapon(slot);
    std::array<int32_t, 3> successorIDs{}, levels{};
    Game().CreateWeaponForPlayer({.EquipInfos = {item}}, equipSlot, int(slot), ASYNC, successorIDs, levels);
    // The slot's number serves both as the offset from FORCE_EQUIP_1 and as the index into the
    // arrays of three. If the ID found there is 0, hasLoaded doesn't wait for a forced weapon.
    const auto forcedSlot = CommonDefine::eCombatType(int(FORCE_EQUIP_1) + int(slot));
    const int32_t forcedID = successorIDs[size_t(slot)];
    Game().CreateForceWeaponForPlayer(forcedSlot, forcedID, levels[size_t(slot)], ASYNC);
    const auto hasLoaded = [&] {
        const Ref<Weapon> newWeapon = system.GetWeapon(slot);
        return newWeapon && newWeapon != oldWeapon && newWeapon->ID() == id &&
               (!forcedID || system.GetWeapon(forcedSlot)) &&
               (newWeapon->m_strProjectile.empty() || newWeapon->m_orgProjectile);
    };
    ASSERT_TRUE(Until(hasLoaded, 10)) << id;
    for (auto& [kind, count] : OwnPlayer().Stack) count = 0;  // resets the hits that crack the bat
    me->hitCounts.clear();
    Game().ChangeCombat(slot, {.immediate = true});
    if (oldWeapon) oldWeapon->Host()->Destroy();
    ASSERT_TRUE(WaitForIdle()) << id;
}

bool Duel::WaitForIdle(float seconds) {
    return Until([] { return HeldWeapon().state() == State::IDLE; }, seconds);
}

// Leaves the touch down, so the caller has to release it. Returns false if the weapon isn't drawn
// within 3 s.
bool Duel::DrawWeapon() {
    AimAt(PlayerOf(*enemy)->Character->BodyObject->Position());
    Touch();
    return Until([] { return HeldWeapon().state() == State::SHOOTWAIT; }, 3);
}

void Duel::TapWeapon(size_t slot) {
    const BtnEquip& button = Buttons().m_buttons[slot];
    Until([&] { return button.root->IsActive(); }, 9);  // hidden while a shot locks the weapon
    EXPECT_TRUE(home.touch.Tap(button.button));
}

void Duel::EmptyMagazine() {
    HeldWeapon().UsingMagazine(1);
    AimAt(View().CamTrans()->Position() + Vector3(0, 0.3f, 1));
    Touch();
    Until([] { return HeldWeapon().state() == State::SHOOTWAIT; }, 3);
    if (FiresWhileHeld()) Run(0.4f);
    if (HeldWeapon().ID() == PHOTONCANNON) Run(4);  // it reloads only after a fully charged shot
    Release();
}

void Duel::PutEnemyAhead(float distance, float offsetX) {
    // The vehicle drives about in its lane, which is 100 deep, but must never come beside the enemy. When it drives
    // away from the enemy, it takes the landing point of a throw with it.
    const Ref<VehicleMoveArea> lane = LandManager::Instance().GetMoveArea(Vehicle().AreaName);
    Vehicle().SetPos(distance < 200 && !IsThrown() ? lane->GetNearPostion3D(0.5f) : lane->GetFarPosition3D(0.5f));
    Vehicle().DriveOn();
    // Distance and offset are as the player sees them, so the place is converted to the server's
    // coordinates, depending on the team. The vehicle drives on during the second that follows, so
    // the distance holds only roughly.
    const Vector3 at = Vehicle().CurrPos() + Vector3(offsetX, 0, distance);
    const Vector3 netPosition = Utility::ConvertNetPos(at, device.team == ETeam::B);
    Battle().Move(*enemy, netPosition.x, netPosition.z);
    Run(1);
}

float Duel::PlaceError(const Fighter& fighter) const {
    const Vector3 place = Utility::ConvertNetPos(PlayerOf(fighter)->Vehicle->CurrPos(), device.team == ETeam::B);
    return distance(Vector2(place.x, place.z), Vector2(fighter.x, fighter.z));
}

void Duel::HitWith(int32_t weapon, Fighter& attacker, Fighter& victim, EEquipSlot slot) {
    victim.protectedUntil = {};
    if (!attacker.FindEquip(weapon)) {
        const EEquipSlot equipSlot = DataManager::GetRefWeapon(weapon)->WeaponType == int(EWeaponType::Throw)
                                         ? EEquipSlot::ThrowWeapon
                                         : EEquipSlot::Weapon2;
        attacker.equips.push_back(Practice::BattleEquips({{weapon, EEquipType::Weapon, equipSlot, 1, 100}})[0]);
    }
    attacker.lastThrowTime = DateTime::SteadyNow();
    const Vector3 at = PlayerOf(victim)->_position();
    Battle().Hit(attacker, {.WeaponID = weapon,
                            .HitTarget = EHitTarget::Player,
                            .VictimPID = victim.PID,
                            .HitEquipID = victim.EquipIn(slot)->ID,
                            .HitPos = {at.x, at.y + 10, at.z},
                            .PartsID = int32_t(CommonDefine::eDamageParts::CAR_BODY)});
}

void Duel::Hit(Fighter& attacker, Fighter& victim, EEquipSlot slot) {
    using enum CommonDefine::eDamageParts;
    const auto part = slot == EEquipSlot::Helmet ? CHAR_HEAD : slot == EEquipSlot::Armor ? CHAR_BODY : CAR_BODY;
    victim.protectedUntil = {};
    Battle().Hit(attacker, {.WeaponID = attacker.EquipIn(EEquipSlot::Weapon1)->ID,
                            .HitTarget = EHitTarget::Player,
                            .VictimPID = victim.PID,
                            .HitEquipID = victim.EquipIn(slot)->ID,
                            .PartsID = int32_t(part)});
}

void Duel::Kill(Fighter& attacker, Fighter& victim) {
    // Health is cut to at most 10 before each hit, so that few hits are needed, and the limit of
    // 300 ends the loop if they do no harm. The loop runs no frames, so the client has yet to show
    // the death when it ends.
    for (int hit = 0; hit < 300 && victim.IsAlive(); ++hit) {
        victim.hp = std::min(victim.hp, 10);
        Hit(attacker, victim);
    }
}

void Duel::KillMe() {
    for (int hit = 0; hit < 300 && me->IsAlive(); ++hit) {
        me->hp = std::min(me->hp, 10);
        Hit(CROSSBOW);
    }
}

void Duel::KillAndRespawn(Fighter& fighter) {
    Kill(fighter.team == me->team ? *enemy : *me, fighter);
    ASSERT_TRUE(Until([&] { return fighter.IsAlive() && !PlayerOf(fighter)->IsDeath; }, 20));
    Run(4);  // until its spawn protection ends
}

void Duel::AimAt(Vector3 point) {
    View().StopInputCoroutine();
    View().LookAtPos(point);
    View().StartInputCoroutine(1);
}

// Turns to the enemy at once or, for a throw, searches for the height by halving the range from
// -0.2 to 1, which takes half a second. If the circle at 0.4 is nearer than the enemy, the next
// try is 0.7, otherwise 0.1; ten steps narrow the range to about 0.001. A throw needs a touch
// first, because a hidden circle counts as far enough and lowers the aim.
void Duel::Aim() {
    const Vector3 target = PlayerOf(*enemy)->Character->BodyObject->Position();
    if (!IsThrown()) return AimAt(target);
    const Ref<Object> circle = Game().hands.m_arm->m_targetCircleEffect;
    float lowestAim = -0.2f, highestAim = 1;
    for (int step = 0; step < 10; ++step) {  // a higher aim throws farther
        const float aimHeight = (lowestAim + highestAim) / 2;
        const Vector3 eye = View().CamTrans()->Position(), offset = target - eye;
        AimAt(eye + Normalized(Vector3(offset.x, 0, offset.z)) + Vector3(0, aimHeight, 0));
        Run(0.05f);
        const bool isThrowTooShort = circle->IsActive() && distance(circle->Position(), eye) < length(offset);
        (isThrowTooShort ? lowestAim : highestAim) = aimHeight;
    }
}

void Duel::Feed(InputEvent::Kind kind) {
    static constexpr int64_t TOUCH_ID = 77;
    Input::Feed({kind, TOUCH_ID, m_touchPosition, {}, {}});
    Run(1.0f / float(device.framesPerSecond));
}
void Duel::Touch() {
    Release();
    m_isTouching = true;
    m_touchPosition = {Screen::Width() * 0.5f, Screen::Height() * 0.5f};
    Feed(InputEvent::Kind::Down);
}
// Needs a touch that has begun. Each position is reckoned from the start, so rounding errors don't
// add up and the last one has the full offset: half a second at 20 frames per second gives 10
// moves of a tenth each. Even 0 s gives one move.
void Duel::Drag(Vector2 offset, float seconds) {
    const Vector2 startPosition = m_touchPosition;
    const int frames = std::max(1, int(std::lround(seconds * float(device.framesPerSecond))));
    for (int i = 1; i <= frames; ++i) {
        m_touchPosition = startPosition + offset * (float(i) / float(frames));
        Feed(InputEvent::Kind::Move);
    }
}
void Duel::Release() {
    if (std::exchange(m_isTouching, false)) Feed(InputEvent::Kind::Up);
}

int32_t Duel::EnemyHealth() {
    int32_t sum = 0;
    for (const auto& fighter : Battle().fighters)
        if (fighter->team != me->team) sum += fighter->hp;
    return sum;
}

int32_t Duel::ShownDamage(const std::function<void()>& action) {
    const auto visibleNumbers = [] { return Game().PanelIngameUI()->Host()->AllBelow<UIDamageNumberItem>(ONLY_SHOWN); };
    const std::vector<Ref<UIDamageNumberItem>> oldNumbers = visibleNumbers();
    std::unordered_map<Ref<UIDamageNumberItem>, int32_t> newNumbers;
    // Read at each layout, because numbers may vanish before the action ends. The map keeps the
    // last value of each item, so a number that stays for many frames counts once. A text of -120
    // adds 120.
    const Callback<float> readNumbers(nullptr, [&](float) {
        for (const Ref<UIDamageNumberItem>& item : visibleNumbers())
            if (std::ranges::count(oldNumbers, item) == 0)
                newNumbers[item] = -std::atoi(item->labelDamage->text.c_str());
    });
    home.world->OnLayout.Add(readNumbers);
    action();
    home.world->OnLayout.Remove(readNumbers);
    int32_t sum = 0;
    for (const auto& [item, number] : newNumbers) sum += number;
    return sum;
}

// Aims before the touch and again once the weapon is drawn, since the vehicle drives on meanwhile.
// The last wait ends at the first loss of health, so the result tells whether the shot hit but may
// leave out damage that comes later. It is 0 if time runs out without a hit.
int32_t Duel::Shoot() {
    const int32_t oldHealth = enemy->hp;
    const auto hasHit = [&] { return enemy->hp < oldHealth; };
    AimAt(PlayerOf(*enemy)->Character->BodyObject->Position());
    Touch();
    if (IsMelee()) {
        for (int attempt = 0; attempt < 14 && !Until(hasHit, 0.3f); ++attempt) Aim();
    } else {
        Run(0.4f);
        Until([] { return HeldWeapon().state() == State::SHOOTWAIT; }, 3);
        Aim();
        if (!IsThrown()) Run(0.3f);  // the landing point of a throw moves with the vehicle
        if (FiresWhileHeld()) Run(0.7f);
    }
    Release();
    Until(hasHit, IsThrown() ? 4 : 2);
    return oldHealth - enemy->hp;
}

// Normally each weapon has to pass isReliable. With MEASURE set to a number of rounds, single
// tries are counted instead, and 95 % must succeed. WEAPON limits the run to one ID. The verdict
// falls when tries is destroyed, so also on an early return.
void DuelTest::TryEachWeapon(const std::vector<int32_t>& weapons, const std::function<bool(Duel&)>& action) {
    const int onlyWeaponID = EnvNumber("WEAPON", 0), measuredRounds = EnvNumber("MEASURE", 0);
    Tries tries(measuredRounds ? 0.95 : 1);
    const auto tryWeapon = [&](int32_t weapon) {
        duel().Equip(weapon);
        const bool hasWorked = !HasFatalFailure() && action(duel());
        duel().Release();
        duel().Until(
            [] { return Duel::HeldWeapon().state() == Weapon::State::IDLE && !Duel::OwnPlayer().IsImmobile(); }, 8);
        return hasWorked;
    };
    const auto isReliable = [&](int32_t weapon) {  // a single failure may be bad luck, so the majority decides then
        // A success at the first try is enough. After a failure, three successes must come before
        // the third failure: fail, pass, fail, pass, pass is reliable after five tries.
        int successes = 0, failures = 0;
        while (failures < 3 && successes < (failures ? 3 : 1)) ++(tryWeapon(weapon) ? successes : failures);
        return failures < 3;
    };
    for (int attempt = 0; attempt < std::max(measuredRounds, 1); ++attempt)
        for (const int32_t weapon : weapons) {
            if (onlyWeaponID && weapon != onlyWeaponID) continue;
            const bool hasWorked = measuredRounds ? tryWeapon(weapon) : isReliable(weapon);
            if (HasFatalFailure()) return;
            tries.Add(hasWorked, DataManager::GetRefWeapon(weapon)->WeaponAssetID);
        }
}
// The action is handed on by reference, so a mutable lambda keeps its state from one weapon to the
// next.
void DuelTest::TryEachWeapon(const std::function<bool(Duel&)>& action, ThrownWeapons isThrown) {
    const AllWeapons weapons;
    TryEachWeapon(isThrown ? weapons.thrownIDs : weapons.heldIDs, action);
}
