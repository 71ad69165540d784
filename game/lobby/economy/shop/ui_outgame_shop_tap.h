// The shop's tabs, one per section.
#pragma once
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "game/net/protocol/enums.h"
#include "ui/label.h"

namespace NORQ::ReferenceTable {
struct CRefShopSection;
}

class UIOutgameShopTap : public MonoBehaviourObject {
public:
    struct Button {
        Ref<Object> ButtonObject, OnObject, OffObject;
        Maybe<Label> labelOnName, labelOffName;
        FIELDS(ButtonObject, OnObject, OffObject, labelOnName, labelOffName)
        EShopType Type = EShopType::None;
    };
    std::vector<Button> BtnTap;
    Ref<Object> BtnRefresh;
    Maybe<Label> labelTime;  // time until the daily offer changes
    FIELDS(BtnTap, BtnRefresh, labelTime)
    Callback<EShopType> onSelect;
    Callback<> onByeRefresh;

    void Init(const std::vector<const NORQ::ReferenceTable::CRefShopSection*>& sections);
    void ActiveTap(EShopType type) { ButtonOn(type); }

protected:
    void OnWake() override;
    void OnFrame() override;

private:
    void ButtonOn(EShopType type);
};
