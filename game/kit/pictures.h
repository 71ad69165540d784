// Functions that load a picture and then show it in a widget. The last picture requested for a widget wins.
#pragma once
#include <string>

#include "game/content/asset_types.h"
#include "game/managers/state/player_look.h"
#include "game/screens/screen_assets.h"
#include "world/routine.h"

void ShowItemImage(const Ref<Picture>& picture, int32_t itemID);
// Shows a chest's lid and body. Does nothing if the chest has fewer than `minPictures` pictures. Its third picture, the
// light inside it, isn't shown here.
void ShowChest(const Ref<Picture>& lid, const Ref<Picture>& body, int32_t chestID, size_t minPictures = 3);
// Shows the portrait of a social network's user or of a bot, or else the default one.
void ShowPortrait(const Ref<Picture>& picture, const std::string& socialID, int64_t playerPID = 0);
void ShowFlag(const Ref<Picture>& picture, const std::string& countryCode, OwnCountry isOwn = false);
// Loads a flag for callers that show it themselves. Returns the asset's name, for cancelling; "" if there is no flag.
std::string FetchFlag(const std::string& countryCode, const delegateImageLoading& onLoaded);
// Shows the picture of an offer or of news from the web. Disables the widget until the picture has arrived.
// Run it with `Restart`, so that a new call replaces the previous one.
Routine ShowWebPicture(Ref<Picture> picture, std::string assetID, std::string fileExtension = "jpg");
