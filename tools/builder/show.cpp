/*
 * Draws a model from the built bundles, either its clips or four views of it.
 */
#include "tools/builder/build.h"
#include "tools/builder/disk.h"
#include "tools/builder/view.h"

namespace Content {

static Resources ReadBundle(const Path& file) { return ReadResources(BundleFile(ReadFile(file))); }

Bytes DrawModel(const Path& content, const std::string& model, bool showsClips) {
    Resources builtInResources = ReadBundle(content / "builtin.bundle"), ownResources;
    std::string name = model;
    for (const Path& file : FilesBelow(content / "download"))
        if (file.extension() == ".bundle" && model.starts_with(file.stem().string() + "/")) {
            ownResources = ReadBundle(file);
            name = model.substr(file.stem().string().size() + 1);
        }
    // The model's own bundle comes first, so it wins over built-in resources.
    if (showsClips) return DrawAllClips(name, {&ownResources, &builtInResources}, 110).Encode();
    const Solid solid = FacesOf(name, {&ownResources, &builtInResources});
    if (solid.empty()) throw SourceError(model, "has no visible meshes");
    return DrawFourSides(solid, 512).Encode();
}

}  // namespace Content
