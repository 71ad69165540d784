/*
 * Loads the table texts into a store and gathers the names that their rows refer to: terms,
 * sprites, resources, bundles, templates and web pictures. The five item tables go through one
 * template, the other tables through a loop each. Many names aren't stored whole in a row, so the
 * code builds them with a prefix, a lower-case folder part or a file extension. The names collect
 * in one map, which drops repeats and keeps one table for each name. The order in which the tables
 * are read therefore decides which table is reported.
 */
#include "game/refdata/table_names.h"

#include <map>

#include "core/text.h"
#include "game/net/protocol/enums.h"
#include "game/refdata/common_enums.h"
#include "game/refdata/item_columns.h"
#include "game/refdata/reference_manager.h"

namespace NORQ::ReferenceTable {
namespace {
// Meant for a single Run: the map isn't cleared between calls.
class NameCollector {
public:
    explicit NameCollector(const CReferenceManager& store) : m_store(store) {}

    std::vector<ReferencedName> Run() {
        // The items go first, so a term used by both a weapon and an arena is listed under the
        // weapon table.
        AddItems(m_store.GetRefWeapons());
        AddItems(m_store.GetRefHelmets());
        AddItems(m_store.GetRefArmors());
        AddItems(m_store.GetRefShields());
        AddItems(m_store.GetRefVehicles());
        AddOtherTables();
        // The map's key is the kind and then the name, so the result comes out sorted that way and
        // not in table order.
        std::vector<ReferencedName> names;
        for (const auto& [name, table] : m_names) names.push_back({name.first, name.second, table});
        return names;
    }

private:
    static constexpr auto Term = ReferencedName::Kind::Term, Sprite = ReferencedName::Kind::Sprite,
                          Resource = ReferencedName::Kind::Resource, Bundle = ReferencedName::Kind::Bundle,
                          Template = ReferencedName::Kind::Template, WebPicture = ReferencedName::Kind::WebPicture;

    // An empty name means that the row refers to nothing. try_emplace leaves an existing entry as
    // it is, so the first table to use a name keeps it. The same text can still appear once for
    // each kind. The check sees only the finished name, so callers that add a prefix or an
    // extension must test for an empty part themselves.
    void Add(std::string_view table, ReferencedName::Kind kind, const std::string& name) {
        if (!name.empty()) m_names.try_emplace({kind, name}, table);
    }

    template <class Table>
    void AddItems(const Table& items) {
        using Columns = ItemColumns<typename Table::RowClass>;
        // Vehicles take a plural here: asset "Tank" gives "iconvehicles^Tank", while the other
        // items get no "s". The asset keeps its case.
        const std::string bundleSuffix = Lower(Columns::item) + (std::string(Columns::item) == "Vehicle" ? "s^" : "^");
        for (const auto& row : items) {
            Add(Columns::table, Term, row.*Columns::name);
            Add(Columns::table, Term, row.*Columns::description);
            Add(Columns::table, Sprite, row.*Columns::icon);
            Add(Columns::table, Resource, "icon" + bundleSuffix + row.*Columns::asset);
            // Only the model is left out for consumables; their icon is added above.
            if (!IsConsumable(row)) AddModel(Columns::table, row.*Columns::asset);
            for (const std::string& line : StatLines(row)) {
                // The first field of a stat line serves as both the term and the sprite: "Speed,5"
                // adds "Speed" twice, under two kinds.
                Add(Columns::table, Term, Split(line, ",").front());
                Add(Columns::table, Sprite, Split(line, ",").front());
            }
        }
    }
    // The bundle is in lower case, but the part after "^" keeps its case. Asset "Axe" in RefWeapon
    // gives bundle "axe" and templates "axe^Axe" and "axe^Axe3rd".
    void AddModel(std::string_view table, const std::string& asset) {
        Add(table, Bundle, Lower(asset));
        Add(table, Template, Lower(asset) + "^" + asset);
        const bool isInHand = table == "RefWeapon" || table == "RefShield";
        if (isInHand) Add(table, Template, Lower(asset) + "^" + asset + "3rd");  // the model that other players see
    }
    // Consumables have no model: players use them without holding them.
    static bool IsConsumable(const CRefWeapon& row) {
        return row.WeaponType == int32_t(CommonDefine::eWeaponAttackType::CONSUMABLE);
    }
    // Takes the rows of the other item tables. For a CRefWeapon the compiler prefers the overload
    // above, as it isn't a template.
    template <class Row>
    static bool IsConsumable(const Row&) {
        return false;
    }

    void AddOtherTables() {
        for (const CRefArena& row : m_store.GetRefArenas()) {
            Add("RefArena", Term, row.ArenaName);
            Add("RefArena", Term, Format("Arena_{0}", row.ArenaNumber));
            Add("RefArena", Resource, "iconarena^" + row.MainAssetID);
            // One arena can list several models: "Ice,Rock" adds a bundle and a template for both.
            for (const std::string& name : Split(row.ArenaAssetID, ",")) AddModel("RefArena", name);
        }
        for (const CRefSupplyBoxEffect& row : m_store.GetRefSupplyBoxEffects()) {
            Add("RefSupplyBoxEffect", Term, row.DescriptionKey);
            Add("RefSupplyBoxEffect", Sprite, row.SupplyBoxIcon);
        }
        for (const CRefChestInfo& row : m_store.GetRefChestInfos()) {
            Add("RefChestInfo", Term, row.ChestName);
            // Joining the two columns with a comma lets one loop handle both: "a,b" and "c" give
            // "a", "b" and "c".
            for (const std::string& name : Split(row.ChestAssetID + "," + row.ChestIconID, ","))
                Add("RefChestInfo", Resource, "iconchest^" + name);
            Add("RefChestInfo", Resource, "iconsmallchest^" + row.ChestIconID);
        }
        for (const CRefCountry& row : m_store.GetRefCountrys())
            Add("RefCountry", Resource, "iconflag^" + row.CountryCode3);
        for (const CRefShopSection& row : m_store.GetRefShopSections()) Add("RefShopSection", Term, row.SectionName);
        for (const CRefShopProduct_new& row : m_store.GetRefShopProduct_news()) AddProduct(row);
        for (const CRefShopPackage& row : m_store.GetRefShopPackages()) {
            Add("RefShopPackage", Term, row.PackageName);
            Add("RefShopPackage", Term, row.PackageDescription);
        }
        for (const CRefPurchaseEvent& row : m_store.GetRefPurchaseEvents())
            Add("RefPurchaseEvent", Term, row.DescriptionKey);
        for (const CRefUnlockOffer& row : m_store.GetRefUnlockOffers())
            Add("RefUnlockOffer", WebPicture, row.OfferImageID + ".jpg");
        for (const CRefDailyMissionInfo& row : m_store.GetRefDailyMissionInfos()) {
            Add("RefDailyMissionInfo", Term, row.MissionTitleDesc);
            Add("RefDailyMissionInfo", Term, row.MissionDesc);
        }
        for (const CRefLeagueDivision& row : m_store.GetRefLeagueDivisions()) {
            Add("RefLeagueDivision", Term, row.DivisionName);
            Add("RefLeagueDivision", Resource, "icondivision^" + row.AssetID);
        }
        for (const CRefGoldRushReward& row : m_store.GetRefGoldRushRewards())
            Add("RefGoldRushReward", Term, row.NextRewardLocalKey);
        for (const CRefGameTip& row : m_store.GetRefGameTips()) Add("RefGameTip", Term, row.TipDesc);
        for (const CRefPushInfo& row : m_store.GetRefPushInfos()) Add("RefPushInfo", Term, row.PushTextKey);
        for (const CRefLoginPopUp& row : m_store.GetRefLoginPopUps()) {
            for (const std::string& term : {row.PopupNameKey, row.PopupDescKey, row.PopupButtonKey})
                Add("RefLoginPopUp", Term, term);
            Add("RefLoginPopUp", WebPicture, row.PopupImageID + ".jpg");
        }
        // Keeps what follows the last slash, so "img/ai/bob.png" becomes "bob.png". Without a
        // slash, rfind returns npos, adding 1 wraps to 0 and the whole text stays. The extension
        // comes from the row, so none is added.
        for (const CRefAIProfile& row : m_store.GetRefAIProfiles())
            Add("RefAIProfile", WebPicture, row.ImgAsset.substr(row.ImgAsset.rfind('/') + 1));
    }

    void AddProduct(const CRefShopProduct_new& row) {
        const char* table = "RefShopProduct_new";
        Add(table, Term, row.ProductName);
        Add(table, Term, row.RollingLocalKey);
        // Without this test an empty column would be added as ".png".
        if (!row.RollingImage.empty()) Add(table, WebPicture, row.RollingImage + ".png");
        // Has to come after the terms and the rolling image, which a product without an icon can
        // still have.
        if (row.IconAssetID.empty()) return;
        // The item type decides where the icon comes from. Icon "x" becomes resource "iconcash^x"
        // for cash, resource "iconcoin^x" for gold and web picture "x.jpg" for the rest.
        if (row.ItemType == int32_t(EItemType::Cash))
            Add(table, Resource, "iconcash^" + row.IconAssetID);
        else if (row.ItemType == int32_t(EItemType::Gold))
            Add(table, Resource, "iconcoin^" + row.IconAssetID);
        else
            Add(table, WebPicture, row.IconAssetID + ".jpg");
    }

    // Held by reference, so the store must outlive the collector.
    const CReferenceManager& m_store;
    std::map<std::pair<ReferencedName::Kind, std::string>, std::string> m_names;
};
}  // namespace

std::vector<ReferencedName> NamesInTables(const TableTexts& texts) {
    CReferenceManager store;
    (void)store.Load(texts);
    return NameCollector(store).Run();
}

}  // namespace NORQ::ReferenceTable
