// What both offers do with a tap on their price, and when they end before the player's eyes.
#pragma once
#include <cstdint>

class UIPopupPanel;

// Its time is up, or the player has bought it: perhaps by a payment that arrived late.
bool IsOfferOver(int32_t productID);
void BuyOffer(UIPopupPanel& popup, int32_t productID);  // a purchase that succeeds closes the popup
