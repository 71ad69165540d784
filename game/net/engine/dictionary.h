// Pairs with unique keys, in the order in which they were added.
#pragma once
#include <algorithm>
#include <utility>
#include <vector>

#include "core/type.h"
#include "game/net/engine/namespaces.h"

namespace NORQ::Engine::NetworkCommon {

// FIELDS puts the key before the value, which is also their order in a message.
template <class K, class V>
struct KeyValuePair {
    K Key{};
    V Value{};
    FIELDS(Key, Value)
    bool operator==(const KeyValuePair&) const = default;
};

// Meant for the few entries of a message: Find compares them one by one.
template <class K, class V>
class Dictionary {
public:
    using Pair = KeyValuePair<K, V>;
    Dictionary() = default;
    // Takes the pairs as given, so the caller must not repeat a key: Find would see only the
    // first.
    Dictionary(std::initializer_list<Pair> pairs) : m_pairs(pairs) {}

    auto begin() const { return m_pairs.begin(); }
    auto end() const { return m_pairs.end(); }
    auto begin() { return m_pairs.begin(); }
    auto end() { return m_pairs.end(); }
    size_t size() const { return m_pairs.size(); }
    bool empty() const { return m_pairs.empty(); }
    void clear() { m_pairs.clear(); }

    // The pointer leads into the vector, so don't keep it after a pair is added or removed.
    const V* Find(const K& key) const {  // null if missing
        auto at = std::find_if(begin(), end(), [&](const Pair& pair) { return pair.Key == key; });
        return at == end() ? nullptr : &at->Value;
    }
    bool Has(const K& key) const { return Find(key); }
    V& operator[](const K& key) {  // created if missing
        // Find returns a const pointer, but this method is not const, so the value may be changed.
        if (auto* found = Find(key)) return const_cast<V&>(*found);
        return m_pairs.emplace_back(Pair{key, V{}}).Value;
    }
    // The other pairs keep their order; a missing key changes nothing.
    void Remove(const K& key) {
        std::erase_if(m_pairs, [&](const Pair& pair) { return pair.Key == key; });
    }
    std::vector<Pair>& Pairs() { return m_pairs; }
    // Compares pair by pair, so the same pairs in another order are not equal.
    bool operator==(const Dictionary&) const = default;

private:
    std::vector<Pair> m_pairs;
};

}  // namespace NORQ::Engine::NetworkCommon

// The serializers recognize dictionaries and their pairs by the type names set here.
template <class K, class V>
struct TypeMaker<NORQ::Engine::NetworkCommon::KeyValuePair<K, V>> {
    using Pair = NORQ::Engine::NetworkCommon::KeyValuePair<K, V>;
    static void Make(Type& t) {
        t.kind = ETypeKind::Record;
        t.name = "KeyValuePair";
        t.size = sizeof(Pair);
        AddFields<Pair>(t);
    }
};
template <class K, class V>
struct TypeMaker<NORQ::Engine::NetworkCommon::Dictionary<K, V>> {
    using Self = NORQ::Engine::NetworkCommon::Dictionary<K, V>;
    // Described as a list of pairs, so that code which knows only the Type can count, reach and
    // resize them.
    static void Make(Type& t) {
        t.kind = ETypeKind::List;
        t.name = "Dictionary";
        t.size = sizeof(Self);
        t.item = &TypeOf<typename Self::Pair>();
        t.count = [](const void* v) { return static_cast<const Self*>(v)->size(); };
        t.at = [](void* v, size_t i) -> void* { return &static_cast<Self*>(v)->Pairs()[i]; };
        // Added pairs hold a default key and value until they are filled through `at`, so keys may
        // repeat meanwhile. Pointers from `at` must be fetched again afterwards.
        t.resize = [](void* v, size_t n) {
            static_cast<Self*>(v)->Pairs().resize(n);
            return true;
        };
    }
};
