// Pictures that come later: the latest wish of a picture wins, and one that is gone gets nothing.
#pragma once
#include <string>

#include "game/content/asset_types.h"
#include "game/managers/state/player_look.h"
#include "game/screens/screen_assets.h"
#include "world/routine.h"

void ShowItemImage(const Ref<Picture>& picture, int32_t itemID);
// In two layers: the first pictures that its asset names. With fewer than `leastParts` of them everything stays as it
// is, and most screens want the third one, the light in it, to be there, too.
void ShowChest(const Ref<Picture>& lid, const Ref<Picture>& body, int32_t chestID, size_t leastParts = 3);
// Of a social network's user, or of a bot; the stand-in for all others.
void ShowPortrait(const Ref<Picture>& picture, const std::string& socialID, int64_t playerPID = 0);
void ShowFlag(const Ref<Picture>& picture, const std::string& countryCode, OwnCountry isOwn = false);
// For who shows it in a way of his own. Returns its asset, by which the wish can be withdrawn; "": there is none.
std::string FetchFlag(const std::string& countryCode, const delegateImageLoading& arrived);
// Of offers and news. Disabled until it has come: so long the layout shows its waiting mark. Start it under a name.
Routine ShowWebPicture(Ref<Picture> picture, std::string assetID, std::string ending = "jpg");
