/*
 * Loads a built content folder and gathers everything found wrong in it into one list of findings.
 * Loading comes first and fills the tables that the checks share: layouts, names of built-in
 * resources and arena pictures. Then each layout is checked by itself, and its clip players are
 * collected along the way. The checks that compare layouts with each other or with the required
 * names follow, and the screens come last. Errors go through AddError, while findings made
 * elsewhere are copied in and get their file name here.
 */
#include "tools/checker/check.h"

#include <algorithm>
#include <set>

#include "core/text.h"
#include "game/battle/weapons/projectile.h"
#include "game/battle/weapons/weapon.h"
#include "game/lobby/match/main_manager.h"
#include "game/screens/ui_popup_panel.h"
#include "platform/assets/bundle.h"
#include "tools/builder/disk.h"
#include "tools/checker/screens.h"
#include "ui/label.h"
#include "ui/layer.h"
#include "ui/scroll_view.h"
#include "ui/sprite.h"
#include "ui/texts.h"
#include "world/clip.h"
#include "world/clip_track.h"
#include "world/template.h"

using namespace Content;

namespace {
// A loaded template or scene. The file is the bundle's folder, the resource's name and its kind,
// such as "UI/PanelMatchFinder.template"; built-in resources have no folder in front.
struct Layout {
    std::string file;
    Ref<TemplateBase> content;
};

struct OwnerComponent {
    std::string file;
    int line = 0;
    Ref<Component> part;
};

// Serves for a single run: Run moves the findings out, and the tables filled by loading are not
// cleared.
class Checker {
public:
    // Keeps references to both arguments, so they must outlive the checker.
    Checker(const Path& folder, const std::vector<RequiredName>& names) : m_folder(folder), m_requiredNames(names) {}

    // Both loads must finish before the first check, because a check of one layout may look up
    // another, as CheckHeldItems does for projectiles.
    std::vector<Finding> Run() {
        LoadBuiltIn();
        LoadBundles();
        for (const Layout& layout : m_layouts) {
            for (Finding finding : CheckTemplate(*layout.content)) {
                // Such a finding concerns one field of a class. It is dropped if the component
                // works without that field.
                if (finding.ownerClass && IsOptional(*finding.ownerClass, finding.field)) continue;
                finding.file = layout.file;
                m_findings.push_back(std::move(finding));
            }
            CheckBindings(layout);
            CheckLayers(layout);
            CheckTerms(layout);
            CheckPanels(layout);
            CheckHeldItems(layout);
            CollectClipPlayers(layout);
        }
        // Needs the clip players of all layouts, so it can't move into the loop above: a target
        // missing in one layout may exist in another.
        CheckClips();
        CheckArenas();
        for (const RequiredName& entry : m_requiredNames) CheckRequired(entry);
        for (const Layout& layout : m_layouts)
            if (layout.file.starts_with("UI/") || HasInterface(layout))
                for (Finding& finding : CheckScreen(layout.file, *layout.content))
                    m_findings.push_back(std::move(finding));
        return std::move(m_findings);
    }

private:
    // True if the component works without this reference. Most of the engine's components do, but few of the game's.
    static bool IsOptional(const Type& owner, std::string_view field) {
        // These names are compared exactly, so a class derived from Button isn't covered by
        // "Button". Is also accepts classes derived from ScrollView.
        static const std::set<std::string, std::less<>> engineTypes = {
            "Sprite", "Picture",     "Label",           "Anchors",      "Slider",     "Toggle",
            "Button", "TextInput",   "TextList",        "TouchArea",    "ScrollView", "CenterOnChild",
            "Stage",  "AudioSource", "SkinnedRenderer", "MeshRenderer", "ClipPlayer"};
        if (engineTypes.contains(owner.name) || owner.Is(TypeOf<ScrollView>())) return true;
        // Looks up Weapon by its name, so that class must be linked into the program. The field
        // names are compared literally: m_animaion must stay spelled like the field itself.
        if (owner.Is(*Type::Find("Weapon")) && (field == "m_animaion" || field == "m_audioSource"))
            return true;  // default: the components on the same object
        if (owner.name == "VehicleObject" && field.starts_with("m_vehicleParts."))
            return true;  // not every vehicle has all parts
        // Compares the last part of a dotted path: "a.b.animationObject" matches. Without a dot,
        // rfind returns npos, and npos + 1 is 0, so the whole field name is compared.
        return field.substr(field.rfind('.') + 1) == "animationObject";
    }

    static bool HasInterface(const Layout& layout) {
        return layout.file.ends_with(".scene") &&
               std::any_of(layout.content->roots.begin(), layout.content->roots.end(),
                           [](const Ref<Object>& root) { return bool(root->Below<Root>()); });
    }

    // Checks that a screen's top object has the screen's component, and that popups have clips for opening and closing.
    void CheckPanels(const Layout& layout) {
        // The file name doubles as the class name: "UI/PanelMatchFinder.template" asks for a
        // PanelMatchFinder on the first root object. If no component class has that name, this
        // part is skipped.
        const std::string name = Path(layout.file).stem().string();
        const Type* screenType = layout.file.starts_with("UI/") ? Type::Find(name) : nullptr;
        if (screenType && screenType->Is(TypeOf<Component>()) && !layout.content->roots.empty() &&
            !layout.content->roots[0]->First(*screenType))
            AddError(layout.file, 1, "the top object has no " + name);
        // Popups are checked in every layout, not just below "UI/". Each non-empty clip name is
        // turned into a required name with the mark "!", so CheckClip also insists that the clip
        // ends. The 0 is the line in required.csv, which CheckClip doesn't use.
        for (const Ref<Object>& root : layout.content->roots)
            for (const Ref<UIPopupPanel>& panel : root->AllBelow<UIPopupPanel>())
                for (const std::string& clip : {panel->inAnimationName, panel->outAnimationName})
                    if (!clip.empty())
                        CheckClip({"clip", TypeOf(*panel).name, clip, "!", 0},
                                  {layout.file, LineOf(layout, panel), panel});
    }

    // Returns null if there is no such layout. The pointer refers into m_layouts and would dangle
    // if the vector grew, so call this only after loading.
    const Layout* FindLayout(const std::string& file) const {
        const auto found = std::ranges::find(m_layouts, file, &Layout::file);
        return found == m_layouts.end() ? nullptr : &*found;
    }
    // Looks at the first root object only, not at its children. Returns an empty reference if the
    // layout has no objects.
    template <class T>
    static Ref<T> TopComponent(const Layout& layout) {
        return layout.content->roots.empty() ? Ref<T>() : layout.content->roots[0]->Get<T>();
    }

    // Checks that weapons and shields have their component, and that projectiles are in the same bundle, where the game
    // looks for them. Without them, a player who carries the weapon can't shoot, or the match doesn't even begin.
    void CheckHeldItems(const Layout& layout) {
        if (layout.file.ends_with(".template") && layout.content->roots.empty())
            return AddError(layout.file, 1, "a template needs an object");
        // For "Bat/Bat.template" the bundle is "Bat" and the prefix "Bat/Bat", so the held files
        // are "Bat/Bat.template" and "Bat/Bat3rd.template".
        const std::string bundle = Path(layout.file).parent_path().string(), prefix = bundle + "/" + bundle;
        const bool isHeld = layout.file == prefix + ".template" || layout.file == prefix + "3rd.template";
        const Ref<Weapon> weapon = TopComponent<Weapon>(layout);
        // The "3rd" template is what marks a bundle as a held item. Without this condition, each
        // bundle with a template of its own name would need a Weapon.
        if (!weapon && isHeld && FindLayout(prefix + "3rd.template"))
            AddError(layout.file, 1, "the top object has no component that is a Weapon");
        // From here on, any template or scene with a Weapon on top counts, held or not. A weapon
        // without a projectile name needs no further check.
        if (!weapon || weapon->m_strProjectile.empty()) return;
        // A weapon in the bundle "Bat" with the projectile "Ball" needs "Bat/Ball.template". If
        // that exists but lacks a Projectile, the error names the projectile's file instead of the
        // weapon's.
        const std::string file = bundle + "/" + weapon->m_strProjectile + ".template";
        const Layout* projectile = FindLayout(file);
        if (!projectile)
            AddError(layout.file, LineOf(layout, weapon), "there is no " + file);
        else if (!TopComponent<Projectile>(*projectile))
            AddError(file, 1, "the top object has no component that is a Projectile");
    }

    void AddError(const std::string& file, int line, std::string text) {
        m_findings.push_back({true, file, line, std::move(text)});
    }

    // Registers the resources of one bundle. The caller passes the way to load them, because
    // built-in resources and downloaded bundles are loaded differently. Only templates, scenes and
    // clips are loaded; of other kinds, at most the name is noted.
    template <class F>
    void Add(const std::string& folder, const BundleFile& file, F&& load) {
        for (const BundleEntry& resource : file.Manifest().resources) {
            const std::string name = folder + resource.name + "." + resource.kind;
            if (folder == "iconarena/" && resource.kind == "texture") m_arenaPictures.push_back(resource.name);
            // The key is the kind, a space and the name, such as "texture Name". CheckRequired
            // builds its keys the same way, so both must change together.
            if (folder.empty()) m_builtInNames.insert(resource.kind + " " + resource.name);
            Ref<TemplateBase> content;
            if (resource.kind == "template")
                content = load(TypeOf<Template>(), resource.name).template As<TemplateBase>();
            if (resource.kind == "scene") content = load(TypeOf<Scene>(), resource.name).template As<TemplateBase>();
            // Whatever doesn't load as a template or scene is left out. The checks rely on this,
            // as they use a layout's content without testing it for null.
            if (content) m_layouts.push_back({name, content});
            if (resource.kind != "clip") continue;
            // A clip brings its own findings, which only lack the file name. Clips that no player
            // uses are covered here, too.
            if (Ref<Clip> clip = load(TypeOf<Clip>(), resource.name).template As<Clip>())
                for (Finding finding : clip->findings) {
                    finding.file = name;
                    m_findings.push_back(std::move(finding));
                }
        }
    }

    // The empty folder makes Add record the names for CheckRequired and leaves the file names
    // without a prefix. The bundle is opened first because LoadAsset isn't told which bundle to
    // use.
    void LoadBuiltIn() {
        const Path file = m_folder / "builtin.bundle";
        OpenBuiltInBundle(file);
        Add("", BundleFile(ReadFile(file)),
            [](const Type& type, std::string_view name) { return LoadAsset(type, name); });
    }
    // Only the stem of the bundle's file becomes the folder: "iconarena.bundle" gives
    // "iconarena/", which Add compares to find the arena pictures.
    void LoadBundles() {
        for (const Path& path : FilesBelow(m_folder / "download")) {
            if (path.extension() != ".bundle") continue;
            const Bytes content = ReadFile(path);
            Ref<Bundle> bundle = Bundle::Open(BundleFile(content), Hash128::Of(content));
            Add(path.stem().string() + "/", BundleFile(content),
                [&](const Type& type, std::string_view name) { return bundle->Load(type, name); });
        }
    }

    // Reports objects with several layers, because only one of them is drawn.
    void CheckLayers(const Layout& layout) {
        // The insertion fails for an object that is already in the set, so the first layer passes
        // and each further one is reported: three layers on one object give two errors.
        std::set<const Object*> layerObjects;
        for (const auto& [part, line] : layout.content->componentLines)
            if (part && TypeOf(*part).Is(TypeOf<DrawLayer>()) && !layerObjects.insert(&*part->Host()).second)
                AddError(layout.file, line, "this object already has a layer");
    }

    // Reports labels whose term has no text, because players would see the term itself.
    void CheckTerms(const Layout& layout) {
        for (const auto& [part, line] : layout.content->componentLines)
            if (const Ref<Label> label = part.As<Label>(); label && !label->term.empty())
                if (Texts::Translate(label->term).empty())
                    AddError(layout.file, line, "the term " + label->term + " has no text");
    }

    // Reports ambiguous fields: a field binds to the nearest object of its name, but several are equally near.
    void CheckBindings(const Layout& layout) {
        for (const auto& [part, line] : layout.content->componentLines) {
            if (!part || !part->Host()) continue;
            for (const Field& field : TypeOf(*part).fields) {
                const Type& type = field.type->Ready();
                if (type.kind != ETypeKind::Reference || (!type.refersToObject && !type.refersToComponent)) continue;
                // A field that the layout assigns explicitly isn't ambiguous, however many objects
                // share its name.
                const bool isSet = std::any_of(
                    layout.content->assignedFields.begin(), layout.content->assignedFields.end(),
                    [&](const AssignedField& entry) { return entry.part == part && entry.path == field.name; });
                // A count of 0 isn't reported here, because this check is only about ambiguity.
                if (!isSet && CountNearest(*part->Host(), field.name) > 1)
                    AddError(layout.file, line,
                             TypeOf(*part).name + "." + field.name + " is ambiguous: two objects are equally near");
            }
        }
    }
    // Searches level by level, starting with the children and not the object itself, and counts
    // the matches on the first level that has any. One match among the children and two among the
    // grandchildren give 1; none among the children and two among the grandchildren give 2.
    // Returns 0 if the name doesn't occur.
    static int CountNearest(const Object& from, const std::string& name) {
        std::vector<Ref<Object>> level;
        for (int i = 0; i < from.Count(); ++i) level.push_back(from.Child(i));
        while (!level.empty()) {
            const auto count =
                std::count_if(level.begin(), level.end(), [&](const Ref<Object>& one) { return one->name == name; });
            if (count) return int(count);
            std::vector<Ref<Object>> nextLevel;
            for (const Ref<Object>& object : level)
                for (int i = 0; i < object->Count(); ++i) nextLevel.push_back(object->Child(i));
            level = std::move(nextLevel);
        }
        return 0;
    }

    // Groups players by the address of their clip, so that CheckClips sees all users of a clip at
    // once. Empty clip slots are skipped.
    void CollectClipPlayers(const Layout& layout) {
        for (const Ref<Object>& root : layout.content->roots)
            for (const Ref<ClipPlayer>& player : root->AllBelow<ClipPlayer>())
                for (const Ref<Clip>& clip : player->clips)
                    if (clip) m_clipPlayers[&*clip].push_back({layout.file, player});
    }

    // Several ClipPlayers may share a clip. Each object that it animates must exist for at least one of them.
    void CheckClips() {
        // An entry only comes into being when a player is added to it, so users[0] exists.
        // Messages name the first user's file, although every user was tried.
        for (const auto& [clip, users] : m_clipPlayers) {
            const std::string file = clip->name + ".clip", userFile = users[0].first;
            for (const ClipTrack& track : clip->tracks) {
                const bool isFound = std::any_of(users.begin(), users.end(),
                                                 [&](const auto& one) { return HasTarget(track, *one.second); });
                if (isFound) continue;
                // The path {"Body", "Arm"} is reported as "Body/Arm". An empty path means the
                // player's own object, so only a component can be missing there.
                std::string path;
                for (const std::string& name : track.path) path += (path.empty() ? "" : "/") + name;
                AddError(file, 0,
                         "animates " + (path.empty() ? "a component" : path) + ", which is missing in " + userFile);
            }
            // One user with a matching operation is enough, as for the tracks.
            for (const ClipEvent& event : clip->events) {
                const bool hasReceiver = std::any_of(
                    users.begin(), users.end(), [&](const auto& one) { return HasOperation(*one.second, event.call); });
                if (!hasReceiver)
                    AddError(file, 0,
                             "calls " + event.call + ", but no component next to its player in " + userFile +
                                 " has that operation");
            }
        }
    }
    // Follows the path from the player's object, one name at a time. A missing step leaves the
    // object null, which skips the remaining names and gives false. If the track targets a
    // component, the object found must have one of that type.
    static bool HasTarget(const ClipTrack& track, const ClipPlayer& player) {
        Ref<Object> object = player.Host();
        for (const std::string& name : track.path)
            if (object) object = object->Find(name);
        return object && (!track.target.part || object->First(*track.target.part));
    }
    // Searches the components on the player's own object and compares names only, not parameters.
    static bool HasOperation(const ClipPlayer& player, const std::string& name) {
        for (const Ref<Component>& part : player.Host()->Components())
            for (const Operation& operation : TypeOf(*part).operations)
                if (operation.name == name) return true;
        return false;
    }

    // Checks that the home screen has objects for each arena. Without them, it shows neither light nor stands.
    void CheckArenas() {
        // Without a folder in its name, this can only be the built-in scene. Content without it
        // passes.
        const Layout* home = FindLayout("main.scene");
        if (!home) return;
        // If a manager has no arenas object at all, this gives one error for each picture.
        for (const Ref<Object>& root : home->content->roots)
            for (const Ref<MainManager>& manager : root->AllBelow<MainManager>())
                for (const std::string& picture : m_arenaPictures)
                    if (!manager->arenas || !manager->arenas->Find(picture))
                        AddError(home->file, LineOf(*home, manager), "arenas has no object named " + picture);
    }

    // -- names that code requires
    static int LineOf(const Layout& layout, const Ref<Component>& part) {  // 0 if the layout has no line for it
        for (const auto& [component, line] : layout.content->componentLines)
            if (component == part) return line;
        return 0;
    }
    // Compares the exact type, so components of derived classes don't count. A layout with two
    // such components yields two owners, and each is checked.
    std::vector<OwnerComponent> FindOwners(const Type& type) const {
        std::vector<OwnerComponent> owners;
        for (const Layout& layout : m_layouts)
            for (const Ref<Object>& root : layout.content->roots)
                for (const Ref<Component>& part : root->AllBelow<Component>())
                    if (&TypeOf(*part) == &type) owners.push_back({layout.file, LineOf(layout, part), part});
        return owners;
    }

    // Errors about the entry itself point to its row in required.csv. Errors about an owner's
    // clips or the length of its list point to the layout instead.
    void CheckRequired(const RequiredName& entry) {
        const auto addError = [&](const std::string& text) { AddError("required.csv", entry.line, text); };
        if (entry.kind == "clip" || entry.kind == "list") {
            // An unknown class and a class that no layout uses lead to the same error.
            const Type* type = Type::Find(entry.owner);
            const auto owners = type ? FindOwners(*type) : std::vector<OwnerComponent>();
            if (owners.empty()) return addError("no layout has " + entry.owner);
            for (const OwnerComponent& owner : owners)
                if (entry.kind == "clip")
                    CheckClip(entry, owner);
                else
                    CheckList(entry, owner);
        } else if (entry.kind == "term") {
            if (Texts::Translate(entry.name).empty()) addError("the term " + entry.name + " has no text");
        } else if (entry.kind == "sprite") {
            const Ref<Object> atlas = FindTemplate("UI");
            if (!atlas || !atlas->Get<Atlas>() || !atlas->Get<Atlas>()->FindSprite(entry.name))
                addError("there is no sprite " + entry.name);
        } else if (entry.kind == "bank") {
            // The final slash keeps similar names apart: the bank VOX_WIN must not count the
            // sounds of a bank VOX_WINNER.
            const std::string prefix = "sound Sounds/" + entry.name + "/";
            const auto count = std::count_if(m_builtInNames.begin(), m_builtInNames.end(),
                                             [&](const std::string& resource) { return resource.starts_with(prefix); });
            // The mark is a minimum: with "2", three sounds pass and one fails. An empty or
            // unreadable mark counts as 1.
            if (count < Parse<int>(entry.mark).value_or(1))
                addError("the sound bank " + entry.name + " has " + std::to_string(count) + " sounds");
        } else if (!m_builtInNames.contains(entry.kind + " " + entry.name)) {
            addError("there is no " + entry.kind + " " + entry.name);
        }
    }

    // Searches the players from the owner's object downwards. The first clip of the name decides,
    // even if its mark isn't met; later ones of the same name aren't looked at.
    void CheckClip(const RequiredName& entry, const OwnerComponent& owner) {
        for (const Ref<ClipPlayer>& player : owner.part->Host()->AllBelow<ClipPlayer>())
            for (const Ref<Clip>& clip : player->clips) {
                // Compares the part after the last slash: "Panels/Outro" matches "Outro". A name
                // without a slash is compared whole.
                if (!clip || clip->name.substr(clip->name.rfind('/') + 1) != entry.name) continue;
                // A looping clip never ends, and one without a positive length has nothing to
                // play. An entry without a mark only needs the clip to exist.
                if (entry.mark == "!" && (clip->isLooping || clip->length <= 0))
                    AddError(owner.file, owner.line, "the clip " + entry.name + " must end: the game waits for it");
                if (entry.mark == "~" && !clip->isLooping)
                    AddError(owner.file, owner.line, "the clip " + entry.name + " must loop");
                return;
            }
        AddError(owner.file, owner.line, entry.owner + " needs a clip named " + entry.name);
    }

    // A field that is missing or no list is blamed on the row in required.csv, a wrong number of
    // entries on the layout.
    void CheckList(const RequiredName& entry, const OwnerComponent& owner) {
        const Variable list = VariableOf(*owner.part).Find(entry.name);
        const Type* type = list ? &list.type->Ready() : nullptr;
        if (!type || type->kind != ETypeKind::List)
            return AddError("required.csv", entry.line, entry.owner + " has no list " + entry.name);
        const std::size_t count = type->count(list.data);
        // Compares text, so the number must be exact and plainly written: five entries match "5"
        // but neither "05" nor an empty mark.
        if (std::to_string(count) != entry.mark)
            AddError(
                owner.file, owner.line,
                entry.owner + "." + entry.name + " has " + std::to_string(count) + " entries and needs " + entry.mark);
    }

    const Path& m_folder;
    const std::vector<RequiredName>& m_requiredNames;
    std::vector<Layout> m_layouts;
    std::set<std::string> m_builtInNames;  // kind and name of each built-in resource
    std::vector<std::string> m_arenaPictures;
    // The keys are plain pointers; the players stored with them refer to the same clips.
    std::map<const Clip*, std::vector<std::pair<std::string, Ref<ClipPlayer>>>> m_clipPlayers;
    std::vector<Finding> m_findings;
};
}  // namespace

std::vector<Finding> CheckContent(const Path& folder, const std::vector<RequiredName>& requiredNames) {
    return Checker(folder, requiredNames).Run();
}
