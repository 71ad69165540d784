/*
 * Shows the offer for the arena that the ShopManager names, with its picture, price and remaining
 * time. OnIn takes the product from that arena's offer row, and the buy button passes it to
 * BuyOffer. OnUpdate refreshes the time and closes the popup once the product is bought. OnOut
 * gives the highest unlocked arena to the shop before the follow-up runs.
 */
#include "game/lobby/economy/offers/panel_offer_unlock_popup.h"

#include "core/text.h"
#include "game/kit/money.h"
#include "game/kit/pictures.h"
#include "game/lobby/bars/arena_colors.h"
#include "game/lobby/economy/offers/buy_offer.h"
#include "game/managers/state/account_manager.h"
#include "game/managers/state/shop_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "ui/touch_area.h"

COMPONENT(PanelOfferUnlockPopup, UIPopupPanel)

static ShopManager& Shop() { return ShopManager::Instance(); }

void PanelOfferUnlockPopup::OnIn(bool) {
    UIPopupPanelManager::Instance().CloseTouchDefence();
    Clicked(btnClose).Set(this, [this] { Out(); });
    Clicked(btnBuy).Set(this, [this] { BuyOffer(*this, m_productID); });
    labelTime->SetText(TimeLeft(Shop().UnlockOfferEndTime()));
    const CRefUnlockOffer* offer = DataManager::GetRefUnlockOffer(Shop().UnlockOfferArenaID());
    // Without an offer row the ID is 0, for which BuyOffer starts nothing.
    m_productID = offer ? offer->ProductID : 0;
    if (const CRefArena* arena = DataManager::GetRefArena(Shop().UnlockOfferArenaID())) {
        labelMsg->SetTerm("OfferUnlockInfo1", arena->ArenaNumber);
        labelItemTitle->SetTerm("OfferUnlockName", arena->ArenaNumber);
        const ArenaColors colors = ArenaColors::Of(arena->EmblemRGB);
        // A colour that the arena lacks leaves the sprite's tint alone, and an empty entry in the
        // list is skipped.
        for (size_t i = 0; i < BGSprite.size(); ++i)
            if (const auto& color = i == 0 ? colors.upper : colors.middle; color && BGSprite[i])
                BGSprite[i]->SetTint({color->r, color->g, color->b, 1});
    }
    // The arena's texts and colours are set by now, since they don't depend on the offer row.
    if (!offer) return;
    labelbaBadge->SetText(Format("{0:n0}%", offer->Xvalue));
    if (const CRefShopProduct_new* product = DataManager::GetRefShopProduct(m_productID))
        labelCost->SetText(AppStorePrice(*product));
    Restart("Image", ShowWebPicture(textureImage, offer->OfferImageID));
}

void PanelOfferUnlockPopup::OnUpdate() {
    CloseIfBought(*this, m_productID);
    Show(objLoading, textureImage && !textureImage->IsEnabled());
    labelTime->SetText(TimeLeft(Shop().UnlockOfferEndTime()));
}

void PanelOfferUnlockPopup::OnOut() {
    ShopManager::PrevArenaID(AccountManager::Instance().MaxUnlockArenaID);
    onOut();
}
