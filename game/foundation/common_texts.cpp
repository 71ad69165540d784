#include "game/foundation/common_texts.h"

#include "ui/texts.h"

namespace CommonDefine {

std::string GetSimpleTimeText(Span left) {
    if (left.Days() > 0) return Texts::Translate("Day_Text", left.Days(), left.Hours());
    if (left.Hours() > 0) return Texts::Translate("Hour_Text", left.Hours(), left.Minutes());
    if (left.Minutes() > 0) return Texts::Translate("Min_Text", left.Minutes(), left.Seconds());
    return left.Seconds() > 0 ? Texts::Translate("Second_Text", left.Seconds()) : "";
}

}  // namespace CommonDefine
