/*
 * Stores the values a material gives its shader, finds that shader by name and reads materials
 * from JSON. Names are turned into small numbers when a value is set, so the lookups made while
 * drawing compare integers instead of text. One entry can hold both a texture and a vector under
 * the same name, the vector then being the texture's tiling.
 */
#include <map>
#include <nlohmann/json.hpp>
#include <set>

#include "core/log.h"
#include "render/card.h"

// Numbers start at 1 and follow the order in which names are first seen, so they hold for one run
// of the program and must not be saved.
int PropertyId(std::string_view property) {
    static std::map<std::string, int, std::less<>> ids;
    auto at = ids.find(property);
    if (at == ids.end()) at = ids.emplace(property, int(ids.size()) + 1).first;
    return at->second;
}

// -- shader values
const ShaderValues::Entry* ShaderValues::Find(int id) const {
    for (const Entry& entry : entries)
        if (entry.id == id) return &entry;
    return nullptr;
}
const ShaderValues::Entry* ShaderValues::Find(std::string_view name) const {
    for (const Entry& entry : entries)
        if (entry.name == name) return &entry;
    return nullptr;
}
// The reference may become invalid when another entry is added, so use it at once.
ShaderValues::Entry& ShaderValues::FindOrAdd(std::string_view name) {
    if (const Entry* existing = Find(name)) return const_cast<Entry&>(*existing);
    Entry entry;
    entry.name = name;
    entry.id = PropertyId(name);
    return entries.emplace_back(std::move(entry));
}

void ShaderValues::Set(std::string_view name, Vector4 value) {
    // One infinite or NaN component makes the sum non-finite, so a single test covers all four.
    // The earlier value stays, and the error is logged once for each name.
    if (!std::isfinite(value.x + value.y + value.z + value.w)) {
        static std::set<std::string> s_reportedNames;
        if (s_reportedNames.emplace(name).second)
            Log(ELog::Error, "Ignored a value of " + std::string(name) + " that is not a finite number");
        return;
    }
    Entry& entry = FindOrAdd(name);
    entry.value = value;
    entry.hasValue = true;
}
void ShaderValues::Set(std::string_view name, float value) { Set(name, Vector4(value)); }
void ShaderValues::Set(std::string_view name, Color value) { Set(name, Vector4(value.r, value.g, value.b, value.a)); }
void ShaderValues::Set(std::string_view name, Ref<Texture> value) {
    Entry& entry = FindOrAdd(name);
    entry.texture = std::move(value);
    // Set even for an empty texture, which then hides the textures of sources with lower
    // precedence.
    entry.hasTexture = true;
}
void ShaderValues::SetTiling(std::string_view texture, Vector2 scale, Vector2 offset) {
    Set(texture, Vector4(scale, offset));
}
float ShaderValues::GetFloat(std::string_view name) const { return GetVector(name).x; }
Vector4 ShaderValues::GetVector(std::string_view name) const {
    const Entry* entry = Find(name);
    // An absent name gives zeros, so callers can't tell it from a value of zero.
    if (!entry) return Vector4(0);
    return entry->hasValue || !entry->hasTexture ? entry->value : Vector4(1, 1, 0, 0);  // default tiling of a texture
}
Ref<Texture> ShaderValues::GetTexture(std::string_view name) const {
    const Entry* entry = Find(name);
    return entry ? entry->texture : Ref<Texture>();
}
void ShaderValues::Clear() { entries.clear(); }

// -- materials
static unsigned s_lastMaterialNumber = 0;
// Copies get a number of their own as well, because Copy uses this constructor. Sorting by it
// groups the shapes of a material.
Material::Material() : number(++s_lastMaterialNumber) {}

const ShaderInfo& Material::Shader() const {
    // The search is repeated when the public name has changed. The substitute for an unknown name
    // is kept in the same way, so the error isn't looked up again at every draw.
    if (m_shader && m_shaderName == shader) return *m_shader;
    m_shaderName = shader;
    m_shader = FindShader(shader);
    if (!m_shader) {
        static std::set<std::string> s_badNames;
        if (!shader.empty() && s_badNames.insert(shader).second) Log(ELog::Error, "Unknown shader \"" + shader + "\"");
        m_shader = &UnknownShader();
    }
    return *m_shader;
}

// Asks for the shader by name instead of using Shader(), so an unknown shader has no properties
// rather than those of its substitute.
bool Material::Has(std::string_view property) const {
    const ShaderInfo* info = FindShader(shader);
    return info && info->Find(PropertyId(property));
}

Ref<Material> Material::Copy() const {
    auto copy = std::make_unique<Material>();
    copy->name = name;
    copy->shader = shader;
    copy->queue = queue;
    copy->values = values;
    return Own(std::move(copy));
}

bool Render::HasShader(std::string_view name) { return FindShader(name); }

static Vector4 ReadVector(const nlohmann::json& value) {
    if (value.is_number()) return Vector4(value.get<float>());
    if (!value.is_array() || value.size() > 4) throw DataError("a material's value is neither a number nor a list");
    // Lists may be shorter than four numbers: [1, 0.5] becomes (1, 0.5, 0, 1), and a colour of
    // three numbers is opaque.
    Vector4 out(0, 0, 0, 1);
    for (size_t i = 0; i < value.size(); ++i) out[int(i)] = value[i].get<float>();
    return out;
}

// Example: {"shader":"Vehicle","values":{"_MainTex":"Vehicle01","_Color":[1,1,1,1]},"tiling":{"_MainTex":[2,2,0,0]}}
static std::unique_ptr<Material> ReadMaterial(ByteView content) {
    try {
        auto source = nlohmann::json::parse(content.begin(), content.end());
        auto material = std::make_unique<Material>();
        material->shader = source.value("shader", "Solid");
        material->queue = source.value("queue", -1);
        if (source.contains("values"))
            for (auto& [name, value] : source["values"].items()) {
                if (value.is_string()) {
                    Ref<Texture> texture = Load<Texture>(value.get<std::string>());
                    // A text value names a texture. If it can't be loaded, a placeholder takes its
                    // place, so the material itself still loads.
                    material->values.Set(name, texture ? texture : Placeholder(TypeOf<Texture>()).As<Texture>());
                } else {
                    material->values.Set(name, ReadVector(value));
                }
            }
        // Stored under the texture's own name, in the vector part of its entry, so the texture set
        // above is kept.
        if (source.contains("tiling"))
            for (auto& [name, value] : source["tiling"].items()) material->values.Set(name, ReadVector(value));
        return material;
    } catch (const nlohmann::json::exception& error) {
        // JSON errors, including wrong types inside lists, become the DataError that ReadVector
        // throws too, so callers handle one kind.
        throw DataError(std::string("the material is damaged: ") + error.what());
    }
}

// The initialiser runs at program start and registers the reader; the variable exists just to make
// that happen.
[[maybe_unused]] static const bool s_isReaderAdded = [] {
    AddReader("material", TypeOf<Material>(), ReadMaterial);
    return true;
}();
