// The "like us" buttons of the empty inbox and the options. The first tap earns a gift; later ones open the fan page.
#pragma once
class Component;

void OpenFanPage();
void RequestLikeGift(Component& screen);  // collects the gift, then opens the page
