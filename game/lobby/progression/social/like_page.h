// The "like us" buttons of the empty inbox and the options. They open the fan page; the first tap also earns a gift.
#pragma once
class Component;

void OpenFanPage();
void RequestLikeGift(Component& screen);  // opens the page, and shows the gift behind it
