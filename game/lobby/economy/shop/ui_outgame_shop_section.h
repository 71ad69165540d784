// One section of the shop: goods in a grid. Their cells are copies of a hidden one in the layout.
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
    int lines = 1;  // rows of cells; the section grows to the right
    FIELDS(grid, originalObject, lines)

    virtual void Init() {}     // shows the goods that are on sale now
    virtual void Refresh() {}  // updates the goods, for example after a purchase

protected:
    void OnWake() override;
    void LayOutCells(size_t count);
};

// A section whose cells have a component `Cell`. Its ID() returns the id of the product or item that the cell offers.
template <class Cell>
class UIShopGoods : public UIOutgameShopSection {
public:
    const std::vector<Ref<Cell>>& Cells() const { return m_list; }
    void Remove(size_t index) {
        if (index >= m_list.size()) return;
        if (m_list[index]) m_list[index]->Host()->Destroy();
        m_list.erase(m_list.begin() + std::ptrdiff_t(index));
    }
    // Removes one cell for each product that was bought and can't be bought again.
    void Refresh() override {
        if (!grid) return;
        for (const int32_t id : ShopManager::Instance().NonPurchaseList())
            Remove(size_t(std::ranges::find_if(m_list, [=](const auto& cell) { return cell->ID() == id; }) -
                          m_list.begin()));
        LayOutCells(m_list.size());
    }

protected:
    template <class Fill>
    void FillCells(size_t count, Fill fill) {  // fill(Cell&, size_t index)
        if (!originalObject || !grid) return;
        while (m_list.size() > count) Remove(m_list.size() - 1);
        FillRows(m_list, originalObject->Get<Cell>(), grid, count, fill);
        LayOutCells(count);
    }

private:
    std::vector<Ref<Cell>> m_list;
};

// Shows a price in gold or cash with its icon, or in real money without one. Ignores other types.
void ShowPrice(const Maybe<Sprite>& icon, const Maybe<Label>& label, int32_t costType, int64_t cost);
