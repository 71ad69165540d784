// Makes columns of the five tables of items accessible by common names: ItemColumns<CRefWeapon>::icon is WeaponIconID.
#pragma once
#include "game/refdata/rows.h"

namespace NORQ::ReferenceTable {

// Declared but not defined, so a row class outside the five tables fails to compile here instead
// of giving wrong columns.
template <class Row>
struct ItemColumns;
// `kind` is pasted into the fields' names, so these must match the row classes letter for letter,
// `Descrioptin` included. The columns are pointers to members:
// `row.*ItemColumns<CRefHelmet>::icon` reads HelmetIconID.
#define ITEM_(kind)                                                                                           \
    template <>                                                                                               \
    struct ItemColumns<CRef##kind> {                                                                          \
        static constexpr const char *table = "Ref" #kind, *item = #kind;                                      \
        static constexpr auto name = &CRef##kind::kind##Name, asset = &CRef##kind::kind##AssetID,             \
                              icon = &CRef##kind::kind##IconID, description = &CRef##kind::kind##Descrioptin; \
    };
ITEM_(Weapon)
ITEM_(Helmet)
ITEM_(Armor)
ITEM_(Shield)
ITEM_(Vehicle)
#undef ITEM_

template <class Row>
std::vector<std::string> StatLines(const Row& row) {
    // Copies all twelve texts in order, empty ones included, so callers must skip those, as
    // CheckStatLine does.
    return {row.StatInfo1, row.StatInfo2, row.StatInfo3, row.StatInfo4,  row.StatInfo5,  row.StatInfo6,
            row.StatInfo7, row.StatInfo8, row.StatInfo9, row.StatInfo10, row.StatInfo11, row.StatInfo12};
}

}  // namespace NORQ::ReferenceTable
