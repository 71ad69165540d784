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
    std::vector<int32_t> held, thrown;  // IDs in ascending order

    AllWeapons() {
        const auto file = Files::Read("assets/tables/RefWeapon.csv");
        if (!file) throw std::runtime_error("Run the tests in the folder that contains assets/");
        const std::vector<CsvLine> rows = ReadCsv(ToText(*file));
        const auto column = size_t(std::ranges::find(rows[0].cells, "WeaponType") - rows[0].cells.begin());
        for (size_t i = 1; i < rows.size(); ++i) {
            const int32_t id = Parse<int32_t>(rows[i].cells[0]).value();
            const EWeaponType type{Parse<int32_t>(rows[i].cells.at(column)).value()};
            if (type != EWeaponType::Consumable) (type == EWeaponType::Throw ? thrown : held).push_back(id);
        }
        std::ranges::sort(held);
        std::ranges::sort(thrown);
    }
    std::vector<int32_t> HeldAndThrown() const {
        std::vector<int32_t> all = held;
        all.insert(all.end(), thrown.begin(), thrown.end());
        return all;
    }
    int PairCount() const { return int(held.size() + 1) / 2; }  // players needed to carry all held weapons, two each
};
