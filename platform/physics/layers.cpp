/*
 * Keeps a table of 32 collision layers with their names, the layers they touch and whether casts
 * hit them by default. The table is loaded from the text asset "layers" on first use, and
 * ReadLayers replaces it. Errors in the text throw inside Read, so Load never returns a half-read
 * table.
 */
#include <array>

#include "core/asset.h"
#include "core/log.h"
#include "core/text.h"
#include "physics/simulation.h"

namespace {
constexpr LayerMask ALL_LAYERS = ~LayerMask(0);

struct LayerTable {
    std::array<std::string, 32> names;
    std::array<LayerMask, 32> touchedLayers{};
    LayerMask castableLayers = 0;

    int Find(std::string_view name) const {
        // Unused layers have empty names, so an empty `name` must not match one of them.
        for (size_t i = 0; i < names.size(); ++i)
            if (!name.empty() && names[i] == name) return int(i);
        return -1;
    }
};

// Reads lines like "9 SupplyBox yes Projectile": number, name, whether casts hit it by default, touched layers.
LayerTable Read(std::string_view text) {
    const std::vector<std::vector<std::string>> lines = WordsPerLine(text);
    LayerTable table;
    for (const auto& words : lines) {
        const auto number = Parse<int>(words[0]);
        if (!number || *number < 0 || *number > 31 || words.size() < 3 || (words[2] != "yes" && words[2] != "no"))
            throw DataError("invalid layer: " + words[0]);
        table.names[size_t(*number)] = words[1];
        if (words[2] == "yes") table.castableLayers |= 1u << *number;
    }
    // Touched layers are looked up in a second pass, since a line may name a layer that is defined
    // further down.
    for (const auto& words : lines)
        for (size_t i = 3; i < words.size(); ++i) {
            const int touchedLayer = table.Find(words[i]);
            if (touchedLayer < 0) throw DataError("layer " + words[1] + " touches the unknown layer " + words[i]);
            table.touchedLayers[size_t(table.Find(words[1]))] |= 1u << touchedLayer;
        }
    // Touching must be mutual: if layer 9 has bit 4 set, layer 4 needs bit 9. With b below a, each
    // pair is compared once.
    for (size_t a = 0; a < 32; ++a)
        for (size_t b = 0; b < a; ++b)
            if ((table.touchedLayers[a] >> b & 1) != (table.touchedLayers[b] >> a & 1))
                throw DataError("only one of the layers " + table.names[a] + " and " + table.names[b] +
                                " touches the other");
    return table;
}

LayerTable Load() {
    LayerTable table;
    const Ref<TextAsset> source = ::Load<TextAsset>("layers");
    if (source) {
        try {
            return Read(source->text);
        } catch (const DataError& error) {
            Log(ELog::Error, Format("The layers are invalid: {0}", error.what()));
            // The table is still empty here, so after an error no layer has a name, touches
            // another or is castable.
            return table;
        }
    }
    table.castableLayers = ALL_LAYERS;  // without a "layers" file, all layers touch each other
    table.touchedLayers.fill(ALL_LAYERS);
    return table;
}

LayerTable& Table() {
    static LayerTable table = Load();
    return table;
}
}  // namespace

void ReadLayers() { Table() = Load(); }

int Layers::Find(std::string_view name) { return Table().Find(name); }

LayerMask Layers::Mask(std::initializer_list<std::string_view> names) {
    LayerMask mask = 0;
    // Unknown names add no bit; if none is known, the mask is 0 and selects nothing.
    for (const std::string_view name : names)
        if (const int layer = Find(name); layer >= 0) mask |= 1u << layer;
    return mask;
}

// Accepts the -1 that Find returns for an unknown name, and lets such a layer touch nothing.
LayerMask Layers::TouchedBy(int layer) { return layer < 0 || layer > 31 ? 0 : Table().touchedLayers[size_t(layer)]; }
LayerMask Layers::Castable() { return Table().castableLayers; }
