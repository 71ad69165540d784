// Types and buttons of notices.
#pragma once
#include "core/type_fwd.h"

enum class NoticeType {
    None,  // the caller sets the text
    ErrorCode,
    NO_AD,
    BuySuccess,
    Lock_Arena,
    OnLeaverServer,
    NO_Cash,  // the OK button opens the shop's section for this currency
    NO_Gold,
    FacebookLoginCheck,
    PurchaseFail,
    ForceUpdateApp,
    Quit,
    ThrowingEquipLimitedCount,
    ServerInspection
};
NAMES(NoticeType, None, ErrorCode, NO_AD, BuySuccess, Lock_Arena, OnLeaverServer, NO_Cash, NO_Gold, FacebookLoginCheck,
      PurchaseFail, ForceUpdateApp, Quit, ThrowingEquipLimitedCount, ServerInspection)

enum class NoticeButtonType { Ok, CancelOk, OkClose, CenterCancel };
NAMES(NoticeButtonType, Ok, CancelOk, OkClose, CenterCancel)
