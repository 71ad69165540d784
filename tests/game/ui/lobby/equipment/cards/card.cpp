// The card of one item.
#include "game/ui/lobby/equipment/cards/panel_equip_popup.h"

#include "cards_world.h"
#include "game/ui/lobby/equipment/cards/ui_panel_equip.h"

struct Card : CardsWorld {
    Ref<PanelEquipPopup> popup;
    Ref<UIPanelEquip> card;
    // ASSERT_TRUE needs a function that returns void, so the popup and its card are handed over
    // through the fields.
    void OpenCard(int32_t id, int32_t level, EEquipSlot slot) {
        popup = Open<PanelEquipPopup>(id, level, slot);
        ASSERT_TRUE(popup);
        card = popup->m_uiPanelEquip;
        ASSERT_TRUE(card);
    }
};

TEST_F(Card, AnItemReadyForALevelIsLevelledUp) {
    OpenCard(SHOTGUN, 3, EEquipSlot::Weapon1);
    Look(*home.world, "card-ready");
    EXPECT_TRUE(home.hand.Tap(card->m_btnUpgrade));
    // One tap must send exactly one request. The test stops there and doesn't play the server's
    // answer.
    EXPECT_EQ(home.Take<CPData_LevelUpEquipReq>().size(), 1u);
}
