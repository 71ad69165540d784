// Shared by both offer popups: buys the offer, and checks whether it has ended while the popup is open.
#pragma once
#include <cstdint>

class UIPopupPanel;

// True if the offer has expired or the player has already bought it.
bool IsOfferOver(int32_t productID);
void BuyOffer(UIPopupPanel& popup, int32_t productID);  // a purchase that succeeds closes the popup
