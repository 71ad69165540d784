#include "assets/bundle.h"

#include <algorithm>
#include <chrono>
#include <deque>

#include "core/log.h"
#include "core/outside.h"
#include "core/text.h"

// What was loaded from one content, in the order of its manifest.
struct LoadedSet {
    struct Slot {
        std::unique_ptr<Asset> asset;
        bool isKnown = false;  // without an asset: it is being read, or could not be
    };
    std::vector<Slot> slots;
    int handles = 0;
};

namespace {
// All of them to the end of the run, and no longer: what ends after main would find its libraries gone.
struct State {
    std::vector<std::pair<Hash128, std::shared_ptr<LoadedSet>>> sets;
    std::vector<Bundle*> open;  // the latest last
    Bundle* builtIn = nullptr;
    bool isBuiltInKnown = false;
    Bundle* reading = nullptr;  // whose resource is being read now
};
State& All() {
    static State& one = *new State;
    return one;
}

struct Reading {
    Bundle* outside;
    explicit Reading(Bundle* now) : outside(std::exchange(All().reading, now)) {}
    ~Reading() { All().reading = outside; }
};

std::shared_ptr<LoadedSet> SetOf(const Hash128& hash, std::size_t size) {
    for (const auto& [known, set] : All().sets)
        if (known == hash) return set;
    const auto set = All().sets.emplace_back(hash, std::make_shared<LoadedSet>()).second;
    set->slots.resize(size);
    return set;
}
void DropSet(const std::shared_ptr<LoadedSet>& set) {
    std::erase_if(All().sets, [&](const auto& one) { return one.second == set; });
    for (LoadedSet::Slot& one : set->slots) one = {};
}

bool IsOf(const std::string& kind, const Type& type) {
    const ReaderEntry* reader = FindReader(kind);
    return reader && (reader->type == &type || &type == &TypeOf<Asset>());
}
}  // namespace

// -- one bundle
Bundle::Bundle(BundleFile file, std::shared_ptr<LoadedSet> loaded)
    : m_file(std::move(file)), m_loaded(std::move(loaded)) {
    name = m_file.Manifest().name;
    ++m_loaded->handles;
    for (const BundleEntry& one : m_file.Manifest().resources) m_entries.emplace(one.name, &one);
}
Bundle::~Bundle() {
    --m_loaded->handles;
    std::erase(All().open, this);
}

Ref<Bundle> Bundle::Open(BundleFile file, const Hash128& hash) {
    const auto loaded = SetOf(hash, file.Manifest().resources.size());
    All().open.push_back(new Bundle(std::move(file), loaded));
    return All().open.back();
}

void Bundle::Close(Loaded objects) {
    const std::shared_ptr<LoadedSet> loaded = m_loaded;
    delete this;
    // Another handle to the same content still needs them.
    if (objects == Loaded::Destroy && loaded->handles == 0) DropSet(loaded);
}

std::vector<std::string> Bundle::Scenes() const {
    std::vector<std::string> scenes;
    for (const BundleEntry& one : m_file.Manifest().resources)
        if (one.kind == "scene") scenes.push_back(one.name);
    return scenes;
}

const BundleEntry* Bundle::Find(const Type& type, std::string_view resource) const {
    const auto [from, to] = m_entries.equal_range(resource);
    for (auto at = from; at != to; ++at)
        if (IsOf(at->second->kind, type)) return at->second;
    const std::size_t dot = resource.rfind('.');
    const bool hasExtension = dot != resource.npos && resource.find('/', dot) == resource.npos;
    return hasExtension ? Find(type, resource.substr(0, dot)) : nullptr;
}

Ref<Asset> Bundle::Load(const Type& type, std::string_view resource) {
    const BundleEntry* entry = Find(type, resource);
    if (!entry) return {};
    LoadedSet::Slot& slot = m_loaded->slots[std::size_t(entry - m_file.Manifest().resources.data())];
    if (std::exchange(slot.isKnown, true)) return slot.asset.get();
    const Reading reading(this);
    const ReadingOutside outside(this != All().builtIn);
    try {
        slot.asset = ReadAsset(*FindReader(entry->kind), entry->name, m_file.Read(*entry));
    } catch (const std::exception& cause) {
        Log(ELog::Error, Format("{0}/{1}.{2}: {3}", name, entry->name, entry->kind, std::string(cause.what())));
    }
    return slot.asset.get();
}

const std::vector<std::string>& Bundle::Uses() const { return m_file.Manifest().uses; }

// -- loading over the frames
namespace {
struct Task {
    Ref<Bundle> bundle;
    const Type* type;
    std::string name;
    Promise<Ref<Asset>> promise;
};
std::deque<Task>& Tasks() {
    static std::deque<Task>& all = *new std::deque<Task>;
    return all;
}

void LoadSome() {
    using Clock = std::chrono::steady_clock;
    const auto end = Clock::now() + std::chrono::milliseconds(4);
    do {
        Task task = std::move(Tasks().front());
        Tasks().pop_front();
        if (task.promise.IsWanted())
            LogExceptions(
                [&] { task.promise.Finish(task.bundle ? task.bundle->Load(*task.type, task.name) : Ref<Asset>()); });
    } while (!Tasks().empty() && Clock::now() < end);
    if (!Tasks().empty()) MainThreadQueue::Post(LoadSome);
}
}  // namespace

Pending<Ref<Asset>> Bundle::LoadLater(const Type& type, std::string_view resource) {
    const Promise<Ref<Asset>> promise;
    if (Tasks().empty()) MainThreadQueue::Post(LoadSome);
    Tasks().push_back({this, &type, std::string(resource), promise});
    return promise.Get();
}

// -- what `Load` finds
void OpenBuiltIn(const Path& file) {
    State& all = All();
    all.isBuiltInKnown = true;
    if (all.builtIn) {
        std::exchange(all.builtIn, nullptr)->Close(Loaded::Destroy);
        for (const auto& [hash, set] : all.sets)  // whatever else was read refers to what is gone now
            for (LoadedSet::Slot& one : set->slots) one = {};
    }
    if (file.empty()) return;
    auto content = Files::Read(file);
    if (!content) throw DataError("There is no built-in set at " + file.string());
    const Hash128 hash = Hash128::Of(*content);
    all.builtIn = Bundle::Open(BundleFile(std::move(*content)), hash).operator->();
    std::erase(all.open, all.builtIn);  // it comes last, whatever is asked
}

static Bundle* BuiltIn() {
    if (All().isBuiltInKnown) return All().builtIn;
    try {
        OpenBuiltIn(Places::Get().content / "builtin.bundle");
    } catch (const DataError& cause) {
        Log(ELog::Error, cause.what());
    }
    return All().builtIn;
}

// A resource finds those of its own bundle, then those of the bundles that this one uses.
static Ref<Asset> FindBesides(Bundle& reader, const Type& type, std::string_view name) {
    if (Ref<Asset> own = reader.Load(type, name)) return own;
    for (const std::string& base : reader.Uses())
        for (std::size_t i = All().open.size(); i-- > 0;)
            if (All().open[i]->name == base)
                if (Ref<Asset> found = All().open[i]->Load(type, name)) return found;
    return {};
}

static Ref<Asset> FindScene(const Type& type, std::string_view name) {
    for (std::size_t i = All().open.size(); i-- > 0;)
        if (Ref<Asset> found = All().open[i]->Load(type, name)) return found;
    return {};
}

[[maybe_unused]] static const bool s_isSource = [] {
    SetAssetSource([](const Type& type, std::string_view name) -> Ref<Asset> {
        const ReaderEntry* reader = FindReader(type);
        Ref<Asset> found;
        if (All().reading)
            found = FindBesides(*All().reading, type, name);
        else if (reader && reader->kind == "scene")
            found = FindScene(type, name);
        if (found || !BuiltIn()) return found;
        return BuiltIn()->Load(type, name);
    });
    return true;
}();

// -- copies under another name
namespace {
struct Copy {
    Ref<Asset> original;
    const Asset* copy;  // no reference, or it would never end
};
std::vector<Copy>& Copies() {
    static std::vector<Copy>& all = *new std::vector<Copy>;
    return all;
}
}  // namespace

Ref<Asset> FindCopy(const Asset& original, std::string_view name) {
    for (const Copy& one : Copies())
        if (one.copy->name == name && one.original.Target() == &original) return const_cast<Asset*>(one.copy);
    return {};
}
void NoteCopy(const Asset& original, const Asset& copy) { Copies().push_back({const_cast<Asset*>(&original), &copy}); }
void ForgetCopy(const Asset& copy) {
    const auto found =
        std::find_if(Copies().begin(), Copies().end(), [&](const Copy& one) { return one.copy == &copy; });
    if (found == Copies().end()) return;
    const Ref<Asset> original = std::move(found->original);  // its end may end further copies
    Copies().erase(found);
}
