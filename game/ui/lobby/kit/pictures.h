// Sounds, and pictures that come later. The latest wish of a picture wins; one that is gone gets nothing.
#pragma once
#include <string>

#include "audio/audio.h"
#include "ui/sprite.h"
#include "world/routine.h"

class QueltoAssetEnum;

void PlaySound(const Ref<AudioClip>& clip);  // once, as an effect; none is silent
void ShowImage(const Ref<Picture>& picture, const std::string& name, const QueltoAssetEnum& kind);
void ShowItemImage(const Ref<Picture>& picture, int32_t itemID);
void ShowChest(const Ref<Picture>& lid, const Ref<Picture>& body, int32_t chestID, size_t leastParts = 3);
void ShowPortrait(const Ref<Picture>& picture, const std::string& socialID);  // "": the stand-in
void ShowFlag(const Ref<Picture>& picture, const std::string& countryCode);
// Of offers and news. Disabled until it has come: so long the layout shows its waiting mark. Start it under a name.
Routine ShowWebPicture(Ref<Picture> picture, std::string assetID, std::string ending = "jpg");
