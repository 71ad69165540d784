// Held and thrown weapons, read from the table, so that tests of every weapon also include new ones.
#pragma once
#include <algorithm>
#include <stdexcept>
#include <vector>

#include "core/text.h"
#include "game/net/protocol/enums.h"
#include "io/csv.h"
#include "io/files.h"

struct AllWeapons {
    std::vector<int32_t> heldIDs, thrownIDs;  // IDs in ascending order

    explicit AllWeapons(const Path& tables = "assets/tables") {
        const auto file = Files::Read(tables / "RefWeapon.csv");
        if (!file) throw std::runtime_error("Run the tests in the folder that contains assets/");
        const std::vector<CsvLine> rows = ReadCsv(ToText(*file));
        const auto typeColumn = size_t(std::ranges::find(rows[0].cells, "WeaponType") - rows[0].cells.begin());
        for (size_t i = 1; i < rows.size(); ++i) {
            const int32_t id = Parse<int32_t>(rows[i].cells[0]).value();
            const EWeaponType type{Parse<int32_t>(rows[i].cells.at(typeColumn)).value()};
            if (type != EWeaponType::Consumable) (type == EWeaponType::Throw ? thrownIDs : heldIDs).push_back(id);
        }
        std::ranges::sort(heldIDs);
        std::ranges::sort(thrownIDs);
    }
    std::vector<int32_t> HeldAndThrown() const {
        std::vector<int32_t> all = heldIDs;
        all.insert(all.end(), thrownIDs.begin(), thrownIDs.end());
        return all;
    }
    int PairCount() const { return int(heldIDs.size() + 1) / 2; }  // players needed to carry all held weapons, two each
};
