// Players see and hear supply boxes arrive. Each box disappears when it is shot, or after a while.
#include "game/battle/display/kill_log.h"
#include "game/battle/supply_box.h"
#include "tests/intentions/duel.h"
#include "tests/intentions/sound_log.h"

namespace {

// Follows two waves of supply boxes from the signal that announces them until the last box is
// gone. The test compares the boxes in the scene with those of the simulated battle, whose count
// and positions are the reference. One box is shot by touch, one is broken by a teammate's hits
// sent straight to the battle, and one is left to leave by itself. The second wave only passes if
// the first has left no box or marker behind.
class SupplyBoxes : public DuelTest {
protected:
    void SetUp() override {
        // Must come before the base class's SetUp, so that this duel is already there when it
        // runs. A duel that exists is kept.
        if (!s_duel) s_duel = std::make_unique<Duel>(GetParam(), 3);
        DuelTest::SetUp();
    }
    static std::vector<Ref<SupplyBox>> VisibleBoxes() {
        std::vector<Ref<SupplyBox>> boxes = Duel::Game().GetSupplyBoxes();
        // The game's list can hold boxes that are no longer active. Only the copy is thinned out
        // here.
        std::erase_if(boxes, [](const Ref<SupplyBox>& box) { return !box->_activeInHierarchy(); });
        return boxes;
    }
    static const Object& Marker() { return *Duel::Game().PanelIngameUI()->buffs.m_objNotiSupplyBox; }
    static std::string LastBreaker() {  // the name in the newest row of the log, if that is about a supply box
        const auto rows = Duel::Game().PanelIngameUI()->hosted.m_killLog->Host()->AllBelow<UIKillLogItem>(ONLY_SHOWN);
        // A newest row about anything else gives an empty name, so an older row about a box cannot
        // be mistaken for the latest event.
        return rows.empty() || !rows.back()->objSupplyBox->IsActive() ? "" : rows.back()->labelKiller->text;
    }
    void ShootAt(const Ref<SupplyBox>& box) {
        duel().AimAt(box->_position());
        duel().Touch();
        duel().Until([] { return Duel::HeldWeapon().state() == Weapon::State::SHOOTWAIT; }, 3);
        // Drawing the weapon can take up to three seconds, and the box or the view may have moved
        // by then.
        duel().AimAt(box->_position());
        duel().Release();
        duel().Run(0.5f);
    }
};

TEST_P(SupplyBoxes, ArriveVisiblyAndAudiblyAndDisappearOneByOne) {
    duel().Equip(REPEATING_CROSSBOW);
    duel().PutEnemyAhead(200);
    for (int wave = 0; wave < 2; ++wave) {
        SCOPED_TRACE(wave);
        EXPECT_TRUE(VisibleBoxes().empty());
        EXPECT_FALSE(Marker().IsActive());
        SoundLog sounds(*duel().home.world);
        ASSERT_TRUE(duel().Until([&] { return duel().Battle().BoxCount() == 3; }, 40));
        for (const float side : {-1.0f, 1.0f}) {
            duel().AimAt(Duel::View().CamTrans()->Position() + Vector3(side, 0, 1));
            duel().Run(0.2f);
            EXPECT_TRUE(Marker().IsActive());
            // The marker must lie on the side opposite to the view's turn. Looking left, with side
            // -1, a marker at x = 300 gives -300, which passes.
            EXPECT_LT(Marker().Position().x * side, 0) << "the marker must point at the middle of the arena";
        }
        EXPECT_EQ(sounds.Count("SUPPLYBOX/SE_SUPPLIES_SIGNAL"), 1);
        duel().Run(3);
        EXPECT_FALSE(Marker().IsActive());
        ASSERT_EQ(VisibleBoxes().size(), 3u);
        for (const Ref<SupplyBox>& box : VisibleBoxes())
            EXPECT_NEAR(box->_position().x, duel().Battle().BoxX(box->ID), 0.1f) << box->ID;

        // Both boxes are kept in variables, because the indices in VisibleBoxes shift as soon as
        // one box disappears.
        const Ref<SupplyBox> myBox = VisibleBoxes()[1], matesBox = VisibleBoxes()[0];
        // A shot may miss, so there are up to six, but none after a box has gone.
        for (int shot = 0; shot < 6 && VisibleBoxes().size() == 3; ++shot) ShootAt(myBox);
        EXPECT_FALSE(myBox->_activeInHierarchy());
        EXPECT_EQ(VisibleBoxes().size(), 2u);
        EXPECT_EQ(sounds.Count("SUPPLYBOX/SE_SUPPLIES_REWARD"), 1);
        EXPECT_EQ(LastBreaker(), Duel::OwnPlayer().Name);
        for (int hit = 0; hit < 3; ++hit)
            duel().Battle().Hit(*duel().mate, {.HitTarget = EHitTarget::SupplyBox, .HitEquipID = matesBox->ID});
        duel().Run(0.1f);
        EXPECT_FALSE(matesBox->_activeInHierarchy());
        EXPECT_EQ(VisibleBoxes().size(), 1u);
        EXPECT_EQ(LastBreaker(), duel().PlayerOf(*duel().mate)->Name);
        EXPECT_TRUE(duel().Until([] { return VisibleBoxes().empty(); }, 16)) << "the last box must fly away";
        EXPECT_EQ(duel().Battle().BoxCount(), 0u);
    }
}

ON_BOTH_TEAMS(SupplyBoxes);

}  // namespace
