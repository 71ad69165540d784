/*
 * Loads resources from bundles and keeps them in sets found by content hash, so bundles with equal
 * content share one copy of each asset. Lookups by name arrive through the function passed to
 * SetAssetSource. It tries the bundle being read and those it uses, or the open bundles for a
 * scene, and then the built-in bundle. LoadLater and LoadAhead spread work over frames through
 * MainThreadQueue, and loading ahead gives way to queued loads. The shared state has no lock, so
 * all this belongs on one thread.
 */
#include "assets/bundle.h"

#include <algorithm>
#include <chrono>
#include <deque>

#include "core/bundle_rules.h"
#include "core/log.h"
#include "core/preparing.h"
#include "core/text.h"

// Resources in memory, shared by all bundles with the same content. Slots have the order of the manifest's resources.
struct ResourceSet {
    struct Slot {
        std::unique_ptr<Asset> asset;
        bool isRequested = false;  // true with a null asset: it is being read, or reading failed
    };
    std::vector<Slot> slots;
    // Counts Bundle objects, not references to them. It is 0 for a set that outlived its bundles
    // because they were closed with Keep.
    int bundleCount = 0;
};

namespace {
// Never destroyed: after main, libraries that the resources need may be gone.
struct State {
    std::vector<std::pair<Hash128, std::shared_ptr<ResourceSet>>> resourceSets;
    std::vector<Bundle*> openBundles;  // sorted by time of opening
    Bundle* builtInBundle = nullptr;
    bool hasTriedToOpenBuiltIn = false;
    // Null unless Bundle::Load is reading a resource. The asset source uses it to decide where to
    // search.
    Bundle* bundleBeingRead = nullptr;
};
State& SharedState() {
    static State& state = *new State;
    return state;
}

// Reading one resource can load another from a different bundle, so the scopes nest. Each one puts
// back the bundle that was there before it, also when reading throws.
struct ReadingScope {
    Bundle* previousBundle;
    explicit ReadingScope(Bundle* bundle) : previousBundle(std::exchange(SharedState().bundleBeingRead, bundle)) {}
    ~ReadingScope() { SharedState().bundleBeingRead = previousBundle; }
};

// The size matters only for a new set. Equal hashes stand for equal manifests, so the slots of a
// known set already match by index.
std::shared_ptr<ResourceSet> ResourceSetOf(const Hash128& hash, std::size_t size) {
    for (const auto& [knownHash, set] : SharedState().resourceSets)
        if (knownHash == hash) return set;
    const auto set = SharedState().resourceSets.emplace_back(hash, std::make_shared<ResourceSet>()).second;
    set->slots.resize(size);
    return set;
}
// Pass a pointer of your own, not the one inside resourceSets: erasing the entry would destroy it
// before the loop uses it. The assets are destroyed after the set has left the list.
void DropResourceSet(const std::shared_ptr<ResourceSet>& set) {
    std::erase_if(SharedState().resourceSets, [&](const auto& entry) { return entry.second == set; });
    for (ResourceSet::Slot& slot : set->slots) slot = {};
}

// The type must be exactly the reader's, or Asset, which accepts every kind that has a reader. A
// kind without a reader matches nothing, so Find never returns such an entry.
bool KindMatchesType(const std::string& kind, const Type& type) {
    const ReaderEntry* reader = FindReader(kind);
    return reader && (reader->type == &type || &type == &TypeOf<Asset>());
}
}  // namespace

// -- bundles
Bundle::Bundle(BundleFile file, std::shared_ptr<ResourceSet> resourceSet)
    : m_file(std::move(file)), m_resourceSet(std::move(resourceSet)) {
    name = m_file.Manifest().name;
    ++m_resourceSet->bundleCount;
    // The keys are views of names inside m_file's manifest and the values point there too, so the
    // manifest must not change while the bundle lives. One name may occur several times with
    // different kinds.
    for (const BundleEntry& entry : m_file.Manifest().resources) m_entries.emplace(entry.name, &entry);
}
Bundle::~Bundle() {
    --m_resourceSet->bundleCount;
    // Finds nothing for the built-in bundle, which has been taken out of this list.
    std::erase(SharedState().openBundles, this);
}

Ref<Bundle> Bundle::Open(BundleFile file, const Hash128& hash) {
    // Needs the manifest, so it has to come before the file is moved into the bundle.
    const auto resourceSet = ResourceSetOf(hash, file.Manifest().resources.size());
    // The bundle belongs to nobody but itself: the list holds a plain pointer, and Close deletes
    // it.
    SharedState().openBundles.push_back(new Bundle(std::move(file), resourceSet));
    return SharedState().openBundles.back();
}

void Bundle::Close(LoadedResources resources) {
    // This copy keeps the set alive after the member is gone. The destructor lowers bundleCount,
    // so the test for 0 below is right only after the deletion.
    const std::shared_ptr<ResourceSet> resourceSet = m_resourceSet;
    delete this;
    // Another open bundle with the same content may still need the resources.
    if (resources == LoadedResources::Destroy && resourceSet->bundleCount == 0) DropResourceSet(resourceSet);
}

std::vector<std::string> Bundle::Scenes() const {
    std::vector<std::string> scenes;
    for (const BundleEntry& entry : m_file.Manifest().resources)
        if (entry.kind == "scene") scenes.push_back(entry.name);
    return scenes;
}

// Tries the full name first, among all entries that share it, and takes the first whose kind fits
// the type.
const BundleEntry* Bundle::Find(const Type& type, std::string_view resource) const {
    const auto [from, to] = m_entries.equal_range(resource);
    for (auto at = from; at != to; ++at)
        if (KindMatchesType(at->second->kind, type)) return at->second;
    // Without a match, the extension is cut off and the search repeated: "ui/icon.png" becomes
    // "ui/icon". In "v1.2/icon" a slash follows the last dot, so that dot is no extension. "a.b.c"
    // is tried as "a.b" and then as "a".
    const std::size_t dot = resource.rfind('.');
    const bool hasExtension = dot != resource.npos && resource.find('/', dot) == resource.npos;
    return hasExtension ? Find(type, resource.substr(0, dot)) : nullptr;
}

// Works by address, so the entry must be the one in this bundle's manifest. A copy of it would
// give a meaningless index.
std::size_t Bundle::IndexOf(const BundleEntry& entry) const {
    return std::size_t(&entry - m_file.Manifest().resources.data());
}

Ref<Asset> Bundle::Load(const Type& type, std::string_view resource) {
    const BundleEntry* entry = Find(type, resource);
    return entry ? Load(*entry) : Ref<Asset>();
}

Ref<Asset> Bundle::Load(const BundleEntry& entry) {
    ResourceSet::Slot& slot = m_resourceSet->slots[IndexOf(entry)];
    // The mark is set before reading. Resources that refer to each other in a circle therefore get
    // null instead of recursing forever, and one that failed is logged once and not tried again.
    if (std::exchange(slot.isRequested, true)) return slot.asset.get();
    const ReadingScope readingScope(this);
    const BundleRulesScope bundleScope(this != SharedState().builtInBundle);
    try {
        // FindReader can't give null here: Find returns only kinds with a reader, and
        // LoadNextAhead checks before it calls.
        slot.asset = ReadAsset(*FindReader(entry.kind), entry.name, m_file.Read(entry));
    } catch (const std::exception& cause) {
        Log(ELog::Error, Format("{0}/{1}.{2}: {3}", name, entry.name, entry.kind, std::string(cause.what())));
    }
    return slot.asset.get();
}

const std::vector<std::string>& Bundle::UsedBundles() const { return m_file.Manifest().uses; }

// -- loading spread over frames
namespace {
struct QueuedLoad {
    // Becomes null if the bundle is closed while the load waits. The promise then finishes with a
    // null asset.
    Ref<Bundle> bundle;
    const Type* type;
    std::string name;
    Promise<Ref<Asset>> promise;
};
std::deque<QueuedLoad>& QueuedLoads() {
    static std::deque<QueuedLoad>& queuedLoads = *new std::deque<QueuedLoad>;
    return queuedLoads;
}

void LoadQueuedResources() {
    using Clock = std::chrono::steady_clock;
    const auto end = Clock::now() + std::chrono::milliseconds(4);
    // At least one entry is handled before the clock is looked at, so a resource that takes longer
    // than 4 ms still gets its turn.
    do {
        QueuedLoad load = std::move(QueuedLoads().front());
        QueuedLoads().pop_front();
        // Requests that nobody waits for any more are dropped without reading anything.
        if (load.promise.IsWanted())
            LogExceptions(
                [&] { load.promise.Finish(load.bundle ? load.bundle->Load(*load.type, load.name) : Ref<Asset>()); });
    } while (!QueuedLoads().empty() && Clock::now() < end);
    if (!QueuedLoads().empty()) MainThreadQueue::Post(LoadQueuedResources);
}
}  // namespace

Pending<Ref<Asset>> Bundle::LoadLater(const Type& type, std::string_view resource) {
    const Promise<Ref<Asset>> promise;
    // If the queue has entries, a run is already posted or under way.
    if (QueuedLoads().empty()) MainThreadQueue::Post(LoadQueuedResources);
    QueuedLoads().push_back({this, &type, std::string(resource), promise});
    return promise.Get();
}

// -- loading ahead
void Bundle::LoadAhead(std::string_view resource) {
    if (!Preparing::Prepare) return;  // nothing is drawn, so a later Load delays no picture
    // A stack with entries already has a run coming. The posted function holds a reference that
    // turns null on Close, so a closed bundle is left alone.
    if (m_aheadStack.empty())
        MainThreadQueue::Post([self = Ref<Bundle>(this)] {
            if (self) self->ContinueLoadingAhead();
        });
    PushAhead(resource);
}

void Bundle::PushAhead(std::string_view resource) {
    // Pushes every kind with this name. A name that is not in this bundle pushes nothing.
    const auto [from, to] = m_entries.equal_range(resource);
    m_areUsesPushed.resize(m_file.Manifest().resources.size());
    // Skips templates and scenes that were already expanded, which ends circles between them.
    // Other resources may be pushed twice, but the second Load returns at once.
    for (auto at = from; at != to; ++at)
        if (!m_areUsesPushed[IndexOf(*at->second)]) m_aheadStack.push_back(at->second);
}

void Bundle::ContinueLoadingAhead() {
    using namespace std::chrono;
    const auto end = steady_clock::now() + 2ms;
    // Stops as soon as LoadLater has something queued, since somebody is waiting for that. The
    // rest of the stack continues in the run posted below.
    while (!m_aheadStack.empty() && QueuedLoads().empty() && steady_clock::now() < end)
        LogExceptions([this] { LoadNextAhead(); });
    if (!m_aheadStack.empty())
        MainThreadQueue::Post([self = Ref<Bundle>(this)] {
            if (self) self->ContinueLoadingAhead();
        });
}

// Loads the resource on top of the stack, or first pushes those that it uses: templates and scenes name them as <name>.
void Bundle::LoadNextAhead() {
    const BundleEntry& entry = *m_aheadStack.back();
    const std::size_t index = IndexOf(entry);
    const bool isTree = entry.kind == "template" || entry.kind == "scene";
    // A template "car" that names <wheel> is visited twice. The first visit pushes "wheel" above
    // it and returns, then "wheel" is loaded, and the second visit loads "car" with its part
    // ready.
    if (isTree && !m_resourceSet->slots[index].isRequested && !m_areUsesPushed[index]) {
        // Marked before reading: a resource that names itself is not pushed again, and if Read
        // throws, the next visit goes on to remove the entry instead of repeating the failure.
        m_areUsesPushed[index] = true;
        const std::string text = ToText(m_file.Read(entry));
        // In "a<wheel>b", at is 1 and end is 7, so the name is the 5 characters from index 2.
        // Other text between angle brackets does no harm, as PushAhead finds no entry for it.
        for (std::size_t at = 0, end; (at = text.find('<', at)) != text.npos && (end = text.find('>', at)) != text.npos;
             at = end)
            PushAhead(std::string_view(text).substr(at + 1, end - at - 1));
        return;
    }
    m_aheadStack.pop_back();
    Preparing::isAhead = true;
    // The stack may hold kinds without a reader, because PushAhead doesn't look at the kind. Load
    // would dereference a null reader for them.
    if (FindReader(entry.kind)) Load(entry);
    Preparing::isAhead = false;
}

// -- resources for `Load`
void OpenBuiltInBundle(const Path& file) {
    State& state = SharedState();
    // Set before anything can fail, so that BuiltInBundle doesn't try the default file again at
    // each lookup.
    state.hasTriedToOpenBuiltIn = true;
    if (state.builtInBundle) {
        // The pointer is cleared before Close deletes the bundle, so nothing can reach it through
        // the shared state meanwhile.
        std::exchange(state.builtInBundle, nullptr)->Close(LoadedResources::Destroy);
        for (const auto& [hash, set] : state.resourceSets)  // clears all: they may refer to the closed bundle
            for (ResourceSet::Slot& slot : set->slots) slot = {};
    }
    if (file.empty()) return;
    auto content = Files::Read(file);
    if (!content) throw DataError("There is no built-in bundle at " + file.string());
    // Taken before the next line moves the content away.
    const Hash128 hash = Hash128::Of(*content);
    state.builtInBundle = Bundle::Open(BundleFile(std::move(*content)), hash).operator->();
    std::erase(state.openBundles, state.builtInBundle);  // the search for assets handles it separately
}

static Bundle* BuiltInBundle() {
    // After the first attempt this returns whatever came of it, which is null if opening failed or
    // the bundle was closed.
    if (SharedState().hasTriedToOpenBuiltIn) return SharedState().builtInBundle;
    try {
        OpenBuiltInBundle(DataFolders::Get().content / "builtin.bundle");
    } catch (const DataError& cause) {
        Log(ELog::Error, cause.what());
    }
    return SharedState().builtInBundle;
}

void LoadAhead(const std::vector<std::string>& names) {
    // Goes backwards because the last one pushed is loaded first: for "a", "b" it pushes "b", then
    // "a", and "a" is loaded first.
    if (Bundle* bundle = BuiltInBundle())
        for (std::size_t i = names.size(); i-- > 0;) bundle->LoadAhead(names[i]);
}

// Searches the bundle whose resource is being read, then the bundles that it uses.
static Ref<Asset> FindInUsedBundles(Bundle& bundleBeingRead, const Type& type, std::string_view name) {
    if (Ref<Asset> asset = bundleBeingRead.Load(type, name)) return asset;
    // Goes one level deep: bundles used by a used bundle are not searched. Among open bundles with
    // the same name, the one opened last wins.
    for (const std::string& usedBundle : bundleBeingRead.UsedBundles())
        for (std::size_t i = SharedState().openBundles.size(); i-- > 0;)
            if (SharedState().openBundles[i]->name == usedBundle)
                if (Ref<Asset> found = SharedState().openBundles[i]->Load(type, name)) return found;
    return {};
}

// A scene asked for from outside any bundle may be in any open one, so all are searched, the
// latest first.
static Ref<Asset> FindScene(const Type& type, std::string_view name) {
    for (std::size_t i = SharedState().openBundles.size(); i-- > 0;)
        if (Ref<Asset> found = SharedState().openBundles[i]->Load(type, name)) return found;
    return {};
}

// Runs during static initialisation, so the source is set without a call from main. The variable
// exists only for that effect.
[[maybe_unused]] static const bool s_isSourceSet = [] {
    SetAssetSource([](const Type& type, std::string_view name) -> Ref<Asset> {
        const ReaderEntry* reader = FindReader(type);
        Ref<Asset> found;
        if (SharedState().bundleBeingRead)
            found = FindInUsedBundles(*SharedState().bundleBeingRead, type, name);
        else if (reader && reader->kind == "scene")
            found = FindScene(type, name);
        // With a result in hand, the built-in bundle isn't even opened.
        if (found || !BuiltInBundle()) return found;
        return BuiltInBundle()->Load(type, name);
    });
    return true;
}();

// -- copies under another name
namespace {
struct Copy {
    Ref<Asset> original;
    const Asset* copy;  // not a reference, which would keep it alive
};
std::vector<Copy>& Copies() {
    static std::vector<Copy>& copies = *new std::vector<Copy>;
    return copies;
}
}  // namespace

Ref<Asset> FindCopy(const Asset& original, std::string_view name) {
    // The name alone is not enough: copies of different assets may share it, so the original is
    // compared by address.
    for (const Copy& entry : Copies())
        if (entry.copy->name == name && entry.original.Target() == &original) return const_cast<Asset*>(entry.copy);
    return {};
}
void AddCopy(const Asset& original, const Asset& copy) { Copies().push_back({const_cast<Asset*>(&original), &copy}); }
void ForgetCopy(const Asset& copy) {
    const auto found =
        std::find_if(Copies().begin(), Copies().end(), [&](const Copy& known) { return known.copy == &copy; });
    if (found == Copies().end()) return;
    const Ref<Asset> original = std::move(found->original);  // released last, since its destructor may change the list
    Copies().erase(found);
}
