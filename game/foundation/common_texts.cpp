/*
 * Chooses a translated text by the largest unit that isn't zero.
 */
#include "game/foundation/common_texts.h"

#include "ui/texts.h"

namespace CommonDefine {

std::string GetSimpleTimeText(TimeSpan timeLeft) {
    // A zero in the second unit is still passed on: 1 day and 59 minutes gives the day text with 1
    // and 0.
    if (timeLeft.Days() > 0) return Texts::Translate("Day_Text", timeLeft.Days(), timeLeft.Hours());
    if (timeLeft.Hours() > 0) return Texts::Translate("Hour_Text", timeLeft.Hours(), timeLeft.Minutes());
    if (timeLeft.Minutes() > 0) return Texts::Translate("Min_Text", timeLeft.Minutes(), timeLeft.Seconds());
    return timeLeft.Seconds() > 0 ? Texts::Translate("Second_Text", timeLeft.Seconds()) : "";
}

}  // namespace CommonDefine
