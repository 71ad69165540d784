/*
 * Draws pictures of items from their models and finds names in the tables for which nothing
 * exists. DrawItems draws in parallel, one slot per name, and then stores the results in one
 * thread: pictures with a bundle in their name go into `bundles`, the others are returned as
 * icons. MissingNames merely reads `bundles`, so it has to run after DrawItems, or it would report
 * pictures that DrawItems is about to add. Both take their names from NamesInTables.
 */
#include "tools/builder/items.h"

#include <algorithm>

#include "core/text.h"
#include "game/refdata/table_names.h"
#include "tools/builder/view.h"
#include "world/notation.h"

namespace Content {

static constexpr int ICON_SIZE = 128, PICTURE_SIZE = 192;  // in pixels: for icons in the atlas, for pictures in bundles

// Returns the camera angles for an item's picture: the `view` in its .model file or, without one, a view from +z.
static Vector3 ViewAngles(const Resources& bundle) {
    Vector3 angles(0, 180, 0);
    for (const BundleResource& resource : bundle)
        if (resource.kind == "view") {
            const std::string text = ToText(resource.content);
            Notation(text).Read({&TypeOf<Vector3>(), &angles}, {});
        }
    return angles;
}

namespace {
class ItemPainter {
public:
    ItemPainter(Bundles& bundles, const Resources& builtInResources, BuildContext& context)
        : m_bundles(bundles), m_builtInResources(builtInResources), m_context(context) {}

    // Returns a PNG with plain colours and an ink outline. Empty if the item has no model.
    Bytes Draw(const std::string& item, int size) const {
        const auto bundle = m_bundles.find(item);
        if (bundle == m_bundles.end()) return {};
        // The third-person model is complete and has no arm, unlike the first-person model.
        const std::string model = FindResource({&bundle->second}, item + "3rd", "template") ? item + "3rd" : item;
        const Solid solid = FacesOf(model, {&bundle->second, &m_builtInResources});
        if (solid.empty()) return {};
        // The last two lengths grow with the size, so that icons and pictures have the same
        // proportions: 10.7 and 6.4 for 128 pixels, 16 and 9.6 for 192.
        ViewOptions options{ViewAngles(bundle->second), size, size, float(size) / 12, float(size) / 20};
        options.outlineColor = ColorOf(*m_context.palette.Find("ink"));
        // The key names what shapes the picture besides the faces: size, style sheet (for the ink
        // colour) and angles, on which the flipping depends too. A new option that changes the
        // picture must be added here, or the cache could return an outdated one.
        std::string key = std::to_string(size) + m_context.palette.StyleSheet() +
                          Format("{0} {1} {2}", options.angles.x, options.angles.y, options.angles.z);
        // The faces enter the key as raw bytes. That works as long as equal faces have equal
        // bytes, so Face must not get pointers.
        const auto* faceBytes = reinterpret_cast<const std::uint8_t*>(solid.data());
        return m_context.cache
            .Get("item 1", {AsBytes(key), {faceBytes, solid.size() * sizeof(Face)}},
                 [&] {
                     const Picture picture = DrawView(solid, options);
                     // Weapons point toward +z. Pictures always show them pointing right.
                     const bool isFacingLeft = options.angles.y > 0 && options.angles.y < 180;
                     // An angle of 90 is flipped; 0, 180 and 270 are not, as both limits are
                     // excluded.
                     return Resources{{"", "texture", (isFacingLeft ? picture.Flipped() : picture).Encode()}};
                 })[0]
            .content;
    }

private:
    Bundles& m_bundles;
    const Resources& m_builtInResources;
    BuildContext& m_context;
};
}  // namespace

std::vector<RenderedSprite> DrawItems(const TableTexts& tables, Bundles& bundles, const Resources& builtInResources,
                                      const std::set<std::string>& drawings, BuildContext& context) {
    const ItemPainter painter(bundles, builtInResources, context);
    const std::vector<ReferencedName> names = NamesInTables(tables);
    std::vector<Bytes> pictures(names.size());
    // Each call writes its own element of `pictures`, which has its full size already, and
    // `bundles` is just read here, so no lock is needed.
    CallInParallel(names.size(), [&](std::size_t i) {
        const ReferencedName& name = names[i];
        if (name.kind == ReferencedName::Kind::Sprite && !drawings.contains(name.name))
            pictures[i] = painter.Draw(name.name, ICON_SIZE);
        if (name.kind != ReferencedName::Kind::Resource) return;
        const std::vector<std::string> parts = Split(name.name, "^");
        const auto bundle = bundles.find(parts[0]);
        // "iconweapon^crossbow" is drawn from the model of "crossbow" for the bundle "iconweapon",
        // unless that bundle already has such a texture.
        if (parts.size() != 2 || (bundle != bundles.end() && FindResource({&bundle->second}, parts[1], "texture")))
            return;
        pictures[i] = painter.Draw(parts[1], PICTURE_SIZE);
    });
    // Adding to the bundles waits until the parallel calls are done, because they search the same
    // map. Going through the names in order also makes the result independent of the threads.
    std::vector<RenderedSprite> icons;
    for (std::size_t i = 0; i < names.size(); ++i) {
        if (pictures[i].empty()) continue;
        const std::vector<std::string> parts = Split(names[i].name, "^");
        if (parts.size() == 2)
            bundles[parts[0]].push_back({parts[1], "texture", std::move(pictures[i])});
        else
            icons.push_back({parts[0], std::move(pictures[i])});
    }
    return icons;
}

std::vector<MissingName> MissingNames(const TableTexts& tables, const Bundles& bundles,
                                      const std::set<std::string>& sprites, const std::set<std::string>& webPictures,
                                      const Terms& terms) {
    const std::vector<ReferencedName> names = NamesInTables(tables);
    // Pictures of items are drawn from their models. If a model is missing, its missing pictures are not reported.
    const auto isModelMissing = [&](const ReferencedName& checkedName) {
        const std::string item = Split(checkedName.name, "^").back();
        return std::any_of(names.begin(), names.end(), [&](const ReferencedName& other) {
            return other.kind == ReferencedName::Kind::Bundle && other.name == item && !bundles.contains(item);
        });
    };
    std::vector<MissingName> missingNames;
    for (const ReferencedName& name : names) {
        const bool isModel = name.kind == ReferencedName::Kind::Bundle;
        // The missing bundle is itself in the list, as isModelMissing requires, and gets its own
        // warning. This skips terms and templates of that name too.
        if (!isModel && isModelMissing(name)) continue;
        const auto report = [&](const char* kind) {
            missingNames.push_back({!isModel, name.table + ".csv: there is no " + kind + " " + name.name});
        };
        const std::vector<std::string> parts = Split(name.name, "^");
        const auto bundle = bundles.find(parts[0]);
        switch (name.kind) {
            case ReferencedName::Kind::Term:
                if (!terms.Has(name.name)) report("term");
                break;
            case ReferencedName::Kind::Sprite:
                if (!sprites.contains(name.name)) report("sprite");
                break;
            case ReferencedName::Kind::Resource:
                if (bundle == bundles.end() || !FindResource({&bundle->second}, parts.back(), "texture"))
                    report("picture");
                break;
            case ReferencedName::Kind::Bundle:
                if (bundle == bundles.end()) report("bundle");
                break;
            case ReferencedName::Kind::Template:
                // Silent here: a missing bundle is reported where a table refers to it as a
                // bundle.
                if (bundle == bundles.end()) break;
                if (const auto* resource = FindResource({&bundle->second}, parts.back(), "template"); !resource)
                    report("template");
                else if (name.table == "RefVehicle" &&
                         ToText(resource->content).find("VehicleObject") == std::string::npos)
                    report("VehicleObject in template");
                break;
            case ReferencedName::Kind::WebPicture:
                // Web pictures are compared without their extension: "a.b.png" becomes "a.b".
                // Without a dot, rfind gives npos and the name stays whole.
                if (!webPictures.contains(name.name.substr(0, name.name.rfind('.')))) report("picture");
                break;
        }
    }
    return missingNames;
}

}  // namespace Content
