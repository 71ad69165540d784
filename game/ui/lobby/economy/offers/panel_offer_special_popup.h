// The offer of a package.
#pragma once
#include "game/ui/framework/next.h"
#include "game/ui/framework/ui_popup_panel.h"

namespace NORQ::ReferenceTable {
struct CRefShopProduct_new;
}

class PanelOfferSpecialPopup : public UIPopupPanel {
public:
    // The home screen stores its rebuild of the side offers here, right after it has called Init.
    Next onOut;
    // Empty by default, so a derived panel has to override it to show the product.
    virtual void Init(const NORQ::ReferenceTable::CRefShopProduct_new&) {}
};
