// Shared by both offer popups.
#pragma once
#include <cstdint>

class UIPopupPanel;

void BuyOffer(UIPopupPanel& popup, int32_t productID);  // a purchase that succeeds closes the popup
// Call it in each frame: if the answer to the purchase was lost, only the next login shows that it succeeded.
void CloseIfBought(UIPopupPanel& popup, int32_t productID);
