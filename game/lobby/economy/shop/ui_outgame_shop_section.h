// One block of the shop's strip: goods in a grid. Their cells are copies of one that lies hidden beside them.
#pragma once
#include <algorithm>
#include <vector>

#include "game/foundation/mono_behaviour_object.h"
#include "game/kit/rows.h"
#include "game/managers/state/shop_manager.h"
#include "ui/label.h"
#include "ui/sprite.h"

class UIOutgameShopSection : public MonoBehaviourObject {
public:
    Ref<Grid> grid;
    Ref<Object> originalObject;
    int lines = 1;  // of cells; the section grows to the right
    FIELDS(grid, originalObject, lines)

    virtual void Init() {}     // the goods that are on sale now
    virtual void Refresh() {}  // what has changed of them

protected:
    void OnWake() override;
    void LayOut(size_t count);
};

// Cell: a component of the copied object, with the product's ID().
template <class Cell>
class UIShopGoods : public UIOutgameShopSection {
public:
    const std::vector<Ref<Cell>>& Cells() const { return m_list; }
    void Remove(size_t index) {
        if (index >= m_list.size()) return;
        if (m_list[index]) m_list[index]->Host()->Destroy();
        m_list.erase(m_list.begin() + std::ptrdiff_t(index));
    }
    // Takes away what can no longer be bought: of several cells with one product, the first.
    void Refresh() override {
        if (!grid) return;
        for (const int32_t id : ShopManager::Instance().NonPurchaseList())
            Remove(size_t(std::ranges::find_if(m_list, [=](const auto& cell) { return cell->ID() == id; }) -
                          m_list.begin()));
        LayOut(m_list.size());
    }

protected:
    template <class Fill>
    void Build(size_t count, Fill fill) {  // fill(Cell&, size_t index)
        if (!originalObject || !grid) return;
        while (m_list.size() > count) Remove(m_list.size() - 1);
        FillRows(m_list, originalObject->Get<Cell>(), grid, count, fill);
        LayOut(count);
    }

private:
    std::vector<Ref<Cell>> m_list;
};

// Writes a price beside its currency's sign. Other currencies leave both as they are.
void ShowPrice(const Maybe<Sprite>& icon, const Maybe<Label>& label, int32_t costType, int64_t cost);
