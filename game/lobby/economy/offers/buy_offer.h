// Shared by both offer popups: buys the offer, and checks whether it has ended while the popup is open.
#pragma once
#include <cstdint>

class UIPopupPanel;

// True if the offer has expired or the player has bought it, perhaps with a payment that was confirmed late.
bool IsOfferOver(int32_t productID);
void BuyOffer(UIPopupPanel& popup, int32_t productID);  // a purchase that succeeds closes the popup
