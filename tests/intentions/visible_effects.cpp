// The player sees what happens to an enemy, on each vehicle and with each helmet.
#include "game/foundation/utility_objects.h"
#include "io/csv.h"
#include "tests/intentions/duel.h"
#include "tests/platform/render/screen.h"
#include "tests/platform/render/small_screen.h"

namespace {

// Counts the pixels that an effect on the enemy adds to the picture, for a range of vehicles and
// helmets. For each pair, a new duel runs through the list of effects; each one is started, looked
// up by its object's name below the enemy, and drawn once with and once without that object. The
// number of differing pixels must reach this minimum. Drawing is switched off globally for all
// other frames, and Draw turns it on just for its own.
constexpr int MIN_PIXELS = 50;  // at this size of the screen, and with the enemy at 110

// The content must be set before the boxes arrive. The enemy breaks the box itself, so the effect
// goes to the enemy.
void GiveBox(Duel& duel, ESupplyBoxEffectType content) {  // to the enemy
    duel.FillBoxes(content);
    duel.Until([&] { return duel.Battle().BoxCount() > 0; }, 40);
    duel.BreakBox(*duel.enemy);
}

// The object's name must match a child of the enemy's player object; otherwise the test stops
// there.
struct Effect {
    std::string object;  // shows the effect
    std::function<void(Duel&)> begin;
};
const Effect EFFECTS[] = {
    {"Weaken", [](Duel& duel) { duel.HitWith(WEAKENGUN, *duel.me, *duel.enemy); }},  // a time bomb
    {"StunStar", [](Duel& duel) { duel.HitWith(CHAIN_GRENADE, *duel.me, *duel.enemy); }},
    {"Shield_Using_3rd", [](Duel& duel) { duel.Battle().SetShieldUp(*duel.enemy, true); }},
    {"m_superpower", [](Duel& duel) { GiveBox(duel, ESupplyBoxEffectType::SuperPower); }},
    {"unbeatable_Short", [](Duel& duel) { GiveBox(duel, ESupplyBoxEffectType::Invincible); }},
    {"MotionOrigin", [](Duel& duel) { duel.Kill(*duel.me, *duel.enemy); }},  // the wreck
    {"Regen_Shield", [](Duel& duel) {
         duel.Kill(*duel.me, *duel.enemy);
         // This effect belongs to the return to life, so the enemy must be alive again before the
         // test looks.
         duel.Until([&] { return duel.enemy->IsAlive(); }, 20);
     }}};

Screenshot Draw(World& world) {
    Render::isDrawingOff = false;
    for (int frame = 0; frame < 4; ++frame) {  // texts only become sharp after a few frames
        // A time step of 0 redraws the scene without moving it on. Two pictures in a row can
        // therefore differ by the hidden object alone.
        world.OnLayout(0);
        world.OnDraw(0);
    }
    Render::isDrawingOff = true;
    // The screenshot is created here, after the last frame has been drawn.
    return {};
}

int CountPixelsOf(Object& object, World& world) {
    const Screenshot withObject = Draw(world);
    object.SetActive(false);
    const Screenshot withoutObject = Draw(world);
    // Must be restored, because the caller may look a second time and the duel goes on with the
    // same object.
    object.SetActive(true);
    int count = 0;
    for (int x = 0; x < Screen::Width(); ++x)
        for (int y = 0; y < Screen::Height(); ++y) count += withObject.At(x, y) != withoutObject.At(x, y);
    return count;
}

std::vector<int32_t> IDsOf(const std::string& table) {
    std::vector<int32_t> ids;
    for (const CsvLine& row : ReadCsv(ToText(Files::Read("assets/tables/" + table + ".csv").value())))
        if (const auto id = Parse<int32_t>(row.cells[0])) ids.push_back(*id);  // the heading has no number
    return ids;
}

TEST(Effects, AreVisibleOnEachVehicleAndHelmet) {
    const SmallScreen screen(284, 160);
    Render::isDrawingOff = true;  // except in Draw
    const std::vector<int32_t> vehicles = IDsOf("RefVehicle"), helmets = IDsOf("RefHelmet");
    for (size_t i = 0; i < std::max(vehicles.size(), helmets.size()); ++i) {
        // The shorter list starts over. With 5 vehicles and 3 helmets there are 5 rounds, with
        // helmets 0, 1, 2, 0, 1, so each entry appears at least once, but not each combination.
        const int32_t vehicle = vehicles[i % vehicles.size()], helmet = helmets[i % helmets.size()];
        Duel duel({ETeam::A, 60}, 2, [&](Duel::Fighter& fighter) {
            for (const CBattleEquipInfo& item :
                 Practice::BattleEquips({{vehicle, EEquipType::Vehicle, EEquipSlot::Vehicle, 1, 1},
                                         {helmet, EEquipType::Helmet, EEquipSlot::Helmet, 1, 1}}))
                *fighter.EquipIn(item.Slot) = item;
        });
        const Ref<NetworkPlayer> enemy = duel.PlayerOf(*duel.enemy);
        for (const Effect& effect : EFFECTS) {
            // Each effect starts from the same random sequence, so its picture does not depend on
            // how many effects ran before.
            Random::Seed(1);
            duel.Refresh();
            duel.PutEnemyAhead(110);
            effect.begin(duel);
            duel.Run(1);
            // Aims only after the effect has run for a second, because the enemy's body may have
            // moved, as when it is wrecked. The short run that follows lets the view take up the
            // new aim.
            duel.AimAt(enemy->Character->BodyObject->Position());
            duel.Run(0.02f);
            const Ref<Object> object = Utility::FindChildByName(enemy->Host(), effect.object);
            ASSERT_TRUE(object) << effect.object;
            const auto isVisible = [&] { return CountPixelsOf(*object, *duel.home.world) >= MIN_PIXELS; };
            EXPECT_TRUE(isVisible() || (duel.Run(1), isVisible()))  // a second look, since some effects flicker
                << effect.object << " on " << DataManager::GetRefVehicle(vehicle)->VehicleAssetID << " with "
                << DataManager::GetRefHelmet(helmet)->HelmetAssetID;
        }
    }
}

}  // namespace
