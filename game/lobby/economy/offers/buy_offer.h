// Shared by both offer popups.
#pragma once
#include <cstdint>

class UIPopupPanel;

void BuyOffer(UIPopupPanel& popup, int32_t productID);  // a purchase that succeeds closes the popup
