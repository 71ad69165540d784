#include "game/foundation/common_texts.h"

#include "game/app/services/facebook_manager.h"
#include "ui/label.h"
#include "ui/texts.h"

namespace CommonDefine {

std::string GetSimpleTimeText(Span left) {
    if (left.Days() > 0) return Texts::Translate("Day_Text", left.Days(), left.Hours());
    if (left.Hours() > 0) return Texts::Translate("Hour_Text", left.Hours(), left.Minutes());
    if (left.Minutes() > 0) return Texts::Translate("Min_Text", left.Minutes(), left.Seconds());
    return left.Seconds() > 0 ? Texts::Translate("Second_Text", left.Seconds()) : "";
}

void SetFacebookNameORPID(const Ref<Label>& label, const std::string& facebookID, int64_t pid) {
    if (!label) return;
    label->SetText(facebookID.empty() ? std::to_string(pid) : "");
    if (facebookID.empty()) return;
    FacebookManager::Instance().GetUserName(facebookID, {label.operator->(), [label](bool isSuccess, std::string name) {
                                                             if (isSuccess) label->SetText(Literal(name));
                                                         }});
}

}  // namespace CommonDefine
