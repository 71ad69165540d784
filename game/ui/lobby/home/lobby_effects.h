// What the lobby's screens do again and again: a short sound, and a picture that comes from a bundle.
#pragma once
#include <string>

#include "audio/audio.h"
#include "ui/sprite.h"

class QueltoAssetEnum;

void PlaySound(const Ref<AudioClip>& clip);  // once, as an effect; none is silent
// "IconChest^ChestWood" on the picture: the kind's stand-in until it has come. The latest wish wins.
void ShowImage(const Ref<Picture>& picture, const std::string& name, const QueltoAssetEnum& kind);
