// What the empty inbox and the options do with a tap on "like us": the first one brings a gift, each opens the page.
#pragma once
class Component;

void OpenFanPage();
void AskForLikeGift(Component& asker);  // then opens the page
