// Texts of CommonDefine that need translations and labels.
#pragma once
#include <string>

#include "core/datetime.h"
#include "core/ref.h"

class Label;

namespace CommonDefine {
std::string GetSimpleTimeText(Span left);  // its two largest units; "" once nothing is left
// A player's first name in the social network, as soon as it is known; without a social id the player's number.
void SetFacebookNameORPID(const Ref<Label>& label, const std::string& facebookID, int64_t pid);
}  // namespace CommonDefine
