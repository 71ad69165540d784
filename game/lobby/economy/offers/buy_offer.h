// What both offers do with a tap on their price, and when they end before the player's eyes.
#pragma once
#include <cstdint>

class UIPopupPanel;

bool IsOfferOver(int32_t productID);  // its time, or somebody has it: perhaps he paid while the server was away
void BuyOffer(UIPopupPanel& popup, int32_t productID);  // a purchase that succeeds closes the popup
