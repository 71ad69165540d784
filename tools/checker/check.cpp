#include "tools/checker/check.h"

#include <algorithm>
#include <set>

#include "core/text.h"
#include "game/battle/weapons/weapon.h"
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
struct Layout {
    std::string file;
    Ref<TemplateBase> content;
};

struct Owner {
    std::string file;
    int line = 0;
    Ref<Component> part;
};

class Checker {
public:
    Checker(const Path& built, const std::vector<RequiredName>& required) : m_built(built), m_required(required) {}

    std::vector<Finding> Run() {
        LoadBuiltIn();
        LoadBundles();
        for (const Layout& layout : m_layouts) {
            for (Finding finding : CheckTemplate(*layout.content)) {
                if (!finding.isError && IsOptional(*finding.owner, finding.field)) continue;
                finding.file = layout.file;
                m_findings.push_back(std::move(finding));
            }
            FindDoubts(layout);
            FindLayers(layout);
            CheckTerms(layout);
            CheckPanels(layout);
            CheckShots(layout);
            CollectPlayers(layout);
        }
        CheckClips();
        for (const RequiredName& one : m_required) CheckRequired(one);
        for (const Layout& one : m_layouts)
            if (one.file.starts_with("UI/") || IsStage(one))
                for (Finding& finding : CheckScreen(one.file, *one.content)) m_findings.push_back(std::move(finding));
        return std::move(m_findings);
    }

private:
    // The engine's own components work without most of their references; what the game's classes lack is worth a word.
    static bool IsOptional(const Type& owner, std::string_view field) {
        static const std::set<std::string, std::less<>> engine = {
            "Sprite", "Picture",     "Label",           "Anchors",      "Slider",     "Toggle",
            "Button", "TextInput",   "TextList",        "TouchArea",    "ScrollView", "CenterOnChild",
            "Stage",  "AudioSource", "SkinnedRenderer", "MeshRenderer", "ClipPlayer"};
        if (engine.contains(owner.name) || owner.Is(TypeOf<ScrollView>())) return true;
        if (owner.Is(*Type::Find("Weapon")) && (field == "m_animaion" || field == "m_audioSource"))
            return true;  // those beside it
        if (owner.name == "VehicleObject" && field.starts_with("m_vehicleParts."))
            return true;  // not every vehicle has doors
        return field.substr(field.rfind('.') + 1) == "animationObject";
    }

    static bool IsStage(const Layout& layout) {  // a scene with an interface
        return layout.file.ends_with(".scene") &&
               std::any_of(layout.content->roots.begin(), layout.content->roots.end(),
                           [](const Ref<Object>& root) { return bool(root->Below<Root>()); });
    }

    // A screen whose clip has another name than it asks for never comes in or never leaves.
    void CheckPanels(const Layout& layout) {
        const std::string name = Path(layout.file).stem().string();
        const Type* screen = layout.file.starts_with("UI/") ? Type::Find(name) : nullptr;
        if (screen && screen->Is(TypeOf<UIPopupPanel>()) && !layout.content->roots.empty() &&
            !layout.content->roots[0]->First(*screen))
            AddError(layout.file, 1, "the top object has no " + name);
        for (const Ref<Object>& root : layout.content->roots)
            for (const Ref<UIPopupPanel>& panel : root->AllBelow<UIPopupPanel>())
                for (const std::string& clip : {panel->inAnimationName, panel->outAnimationName})
                    if (!clip.empty())
                        CheckClip({"clip", TypeOf(*panel).name, clip, "!", 0},
                                  {layout.file, LineOf(layout, panel), panel});
    }

    // The game asks for a weapon's shot by name, in the weapon's own bundle.
    void CheckShots(const Layout& layout) {
        const std::string bundle = Path(layout.file).parent_path().string();
        for (const Ref<Object>& root : layout.content->roots)
            if (const Ref<Weapon> weapon = root->Get<Weapon>(); weapon && !weapon->m_strProjectile.empty()) {
                const std::string shot = bundle + "/" + weapon->m_strProjectile + ".template";
                if (std::ranges::count(m_layouts, shot, &Layout::file)) continue;
                AddError(layout.file, LineOf(layout, weapon), "there is no " + shot);
            }
    }

    void AddError(const std::string& file, int line, std::string text) {
        m_findings.push_back({true, file, line, std::move(text)});
    }

    template <class F>
    void Add(const std::string& folder, const BundleFile& file, F&& load) {
        for (const BundleEntry& resource : file.Manifest().resources) {
            const std::string name = folder + resource.name + "." + resource.kind;
            if (folder.empty()) m_builtIn.insert(resource.kind + " " + resource.name);
            Ref<TemplateBase> content;
            if (resource.kind == "template")
                content = load(TypeOf<Template>(), resource.name).template As<TemplateBase>();
            if (resource.kind == "scene") content = load(TypeOf<Scene>(), resource.name).template As<TemplateBase>();
            if (content) m_layouts.push_back({name, content});
            if (resource.kind != "clip") continue;
            if (Ref<Clip> clip = load(TypeOf<Clip>(), resource.name).template As<Clip>())
                for (Finding finding : clip->findings) {
                    finding.file = name;
                    m_findings.push_back(std::move(finding));
                }
        }
    }

    void LoadBuiltIn() {
        const Path file = m_built / "builtin.bundle";
        OpenBuiltIn(file);
        Add("", BundleFile(ReadFile(file)),
            [](const Type& type, std::string_view name) { return LoadAsset(type, name); });
    }
    void LoadBundles() {
        for (const Path& path : FilesBelow(m_built / "download")) {
            if (path.extension() != ".bundle") continue;
            const Bytes content = ReadFile(path);
            Ref<Bundle> bundle = Bundle::Open(BundleFile(content), Hash128::Of(content));
            Add(path.stem().string() + "/", BundleFile(content),
                [&](const Type& type, std::string_view name) { return bundle->Load(type, name); });
        }
    }

    // Of two on one object only the first draws.
    void FindLayers(const Layout& layout) {
        std::set<const Object*> seen;
        for (const auto& [part, line] : layout.content->lines)
            if (part && TypeOf(*part).Is(TypeOf<DrawLayer>()) && !seen.insert(&*part->Host()).second)
                AddError(layout.file, line, "this object has a layer already");
    }

    // Players would read the term itself.
    void CheckTerms(const Layout& layout) {
        for (const auto& [part, line] : layout.content->lines)
            if (const Ref<Label> label = part.As<Label>(); label && !label->term.empty())
                if (Texts::Translate(label->term).empty())
                    AddError(layout.file, line, "the term " + label->term + " has no text");
    }

    // Two objects that a field could mean equally well.
    void FindDoubts(const Layout& layout) {
        for (const auto& [part, line] : layout.content->lines) {
            if (!part || !part->Host()) continue;
            for (const Field& field : TypeOf(*part).fields) {
                const Type& type = field.type->Ready();
                if (type.kind != EKind::Reference || (!type.isObject && !type.isPart)) continue;
                const bool isSet =
                    std::any_of(layout.content->set.begin(), layout.content->set.end(),
                                [&](const SetField& one) { return one.part == part && one.path == field.name; });
                if (!isSet && CountNearest(*part->Host(), field.name) > 1)
                    AddError(layout.file, line,
                             "two objects are equally near to " + TypeOf(*part).name + "." + field.name);
            }
        }
    }
    static int CountNearest(const Object& from, const std::string& name) {
        std::vector<Ref<Object>> level;
        for (int i = 0; i < from.Count(); ++i) level.push_back(from.Child(i));
        while (!level.empty()) {
            const auto count =
                std::count_if(level.begin(), level.end(), [&](const Ref<Object>& one) { return one->name == name; });
            if (count) return int(count);
            std::vector<Ref<Object>> next;
            for (const Ref<Object>& one : level)
                for (int i = 0; i < one->Count(); ++i) next.push_back(one->Child(i));
            level = std::move(next);
        }
        return 0;
    }

    void CollectPlayers(const Layout& layout) {
        for (const Ref<Object>& root : layout.content->roots)
            for (const Ref<ClipPlayer>& player : root->AllBelow<ClipPlayer>())
                for (const Ref<Clip>& clip : player->clips)
                    if (clip) m_players[&*clip].push_back({layout.file, player});
    }

    // A clip that many players share may move what only some of them have.
    void CheckClips() {
        for (const auto& [clip, users] : m_players) {
            const std::string file = clip->name + ".clip", first = users[0].first;
            for (const ClipTrack& track : clip->tracks) {
                const bool isFound =
                    std::any_of(users.begin(), users.end(), [&](const auto& one) { return Leads(track, *one.second); });
                if (isFound) continue;
                std::string path;
                for (const std::string& name : track.path) path += (path.empty() ? "" : "/") + name;
                AddError(file, 0, "moves " + (path.empty() ? "a component" : path) + ", which is missing in " + first);
            }
            for (const ClipEvent& event : clip->events) {
                const bool isHeard = std::any_of(users.begin(), users.end(),
                                                 [&](const auto& one) { return Hears(*one.second, event.call); });
                if (!isHeard)
                    AddError(file, 0,
                             "calls " + event.call + ", which nothing beside its player in " + first + " can do");
            }
        }
    }
    static bool Leads(const ClipTrack& track, const ClipPlayer& player) {
        Ref<Object> object = player.Host();
        for (const std::string& name : track.path)
            if (object) object = object->Find(name);
        return object && (!track.target.part || object->First(*track.target.part));
    }
    static bool Hears(const ClipPlayer& player, const std::string& call) {
        for (const Ref<Component>& part : player.Host()->Components())
            for (const Operation& one : TypeOf(*part).operations)
                if (one.name == call) return true;
        return false;
    }

    // -- what code asks for by name
    static int LineOf(const Layout& layout, const Ref<Component>& part) {  // 0: it came with a piece
        for (const auto& [known, line] : layout.content->lines)
            if (known == part) return line;
        return 0;
    }
    std::vector<Owner> Owners(const Type& type) const {
        std::vector<Owner> owners;
        for (const Layout& one : m_layouts)
            for (const Ref<Object>& root : one.content->roots)
                for (const Ref<Component>& part : root->AllBelow<Component>())
                    if (&TypeOf(*part) == &type) owners.push_back({one.file, LineOf(one, part), part});
        return owners;
    }

    void CheckRequired(const RequiredName& one) {
        const auto miss = [&](const std::string& text) { AddError("required.csv", one.line, text); };
        if (one.kind == "clip" || one.kind == "list") {
            const Type* type = Type::Find(one.owner);
            const auto owners = type ? Owners(*type) : std::vector<Owner>();
            if (owners.empty()) return miss("no layout has " + one.owner);
            for (const Owner& owner : owners)
                if (one.kind == "clip")
                    CheckClip(one, owner);
                else
                    CheckList(one, owner);
        } else if (one.kind == "term") {
            if (Texts::Translate(one.name).empty()) miss("the term " + one.name + " has no text");
        } else if (one.kind == "sprite") {
            const Ref<Object> atlas = FindTemplate("UI");
            if (!atlas || !atlas->Get<Atlas>() || !atlas->Get<Atlas>()->FindSprite(one.name))
                miss("there is no sprite " + one.name);
        } else if (one.kind == "bank") {
            const std::string start = "sound Sounds/" + one.name + "/";
            const auto count = std::count_if(m_builtIn.begin(), m_builtIn.end(),
                                             [&](const std::string& all) { return all.starts_with(start); });
            if (count < Parse<int>(one.mark).value_or(1))
                miss("the sound bank " + one.name + " has " + std::to_string(count) + " sounds");
        } else if (!m_builtIn.contains(one.kind + " " + one.name)) {
            miss("there is no " + one.kind + " " + one.name);
        }
    }

    void CheckClip(const RequiredName& one, const Owner& owner) {
        for (const Ref<ClipPlayer>& player : owner.part->Host()->AllBelow<ClipPlayer>())
            for (const Ref<Clip>& clip : player->clips) {
                if (!clip || clip->name.substr(clip->name.rfind('/') + 1) != one.name) continue;
                if (one.mark == "!" && (clip->isLooping || clip->length <= 0))
                    AddError(owner.file, owner.line, "the clip " + one.name + " must end: the game waits for it");
                if (one.mark == "~" && !clip->isLooping)
                    AddError(owner.file, owner.line, "the clip " + one.name + " must loop");
                return;
            }
        AddError(owner.file, owner.line, one.owner + " wants a clip " + one.name);
    }

    void CheckList(const RequiredName& one, const Owner& owner) {
        const Variable list = VariableOf(*owner.part).Find(one.name);
        const Type* type = list ? &list.type->Ready() : nullptr;
        if (!type || type->kind != EKind::List)
            return AddError("required.csv", one.line, one.owner + " has no list " + one.name);
        const std::size_t count = type->count(list.data);
        if (std::to_string(count) != one.mark)
            AddError(owner.file, owner.line,
                     one.owner + "." + one.name + " has " + std::to_string(count) + " entries and needs " + one.mark);
    }

    const Path& m_built;
    const std::vector<RequiredName>& m_required;
    std::vector<Layout> m_layouts;
    std::set<std::string> m_builtIn;  // kind and name
    std::map<const Clip*, std::vector<std::pair<std::string, Ref<ClipPlayer>>>> m_players;
    std::vector<Finding> m_findings;
};
}  // namespace

std::vector<Finding> CheckContent(const Path& built, const std::vector<RequiredName>& required) {
    return Checker(built, required).Run();
}
