// A table in memory. Its rows are found by key and keep the order of its text.
#pragma once
#include <bit>
#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

namespace NORQ::ReferenceTable {

// Hashes both ends of a text, which is enough to distinguish the keys of our tables. Collisions only cost time.
inline uint32_t HashOfText(std::string_view key) {
    uint64_t firstBytes = 0, lastBytes = 0;
    if (key.size() >= 8) {
        std::memcpy(&firstBytes, key.data(), 8);
        std::memcpy(&lastBytes, key.data() + key.size() - 8, 8);
    } else
        for (const char c : key) firstBytes = firstBytes << 8 | uint8_t(c);
    const uint64_t hash = (firstBytes ^ std::rotl(lastBytes, 29) ^ key.size()) * 0x9E3779B97F4A7C15u;
    return uint32_t(hash >> 32);
}

// Items with unique keys, in the order in which they were added.
template <class Item, auto Key>
class KeyedList {
    using StoredKey = std::remove_cvref_t<decltype(std::declval<Item&>().*Key)>;
    static constexpr bool isTextKey = std::is_same_v<StoredKey, std::string>;

public:
    using KeyView = std::conditional_t<isTextKey, std::string_view, StoredKey>;

    const Item* Find(KeyView key) const {  // null if missing
        const uint32_t hash = HashOf(key);
        for (uint32_t at = hash * 0x9E3779B1u >> m_hashShift;; at = (at + 1) & uint32_t(m_slots.size() - 1)) {
            const Slot& slot = m_slots[at];
            if (slot.index < 0) return nullptr;
            if (slot.hash == hash && (!isTextKey || m_items[size_t(slot.index)].*Key == key))
                return &m_items[size_t(slot.index)];
        }
    }
    auto begin() const { return m_items.begin(); }
    auto end() const { return m_items.end(); }
    size_t size() const { return m_items.size(); }
    bool empty() const { return m_items.empty(); }

protected:
    struct Slot {
        uint32_t hash = 0;  // the key, or the hash of a text key
        int32_t index = -1;
    };
    static uint32_t HashOf(KeyView key) {
        if constexpr (isTextKey)
            return HashOfText(key);
        else
            return uint32_t(key);
    }
    void Reserve(size_t count) {  // call it before the first Add; at most half of the slots are used
        const int slotBits = int(std::bit_width(count)) + 1;
        m_slots.resize(size_t(1) << slotBits);
        m_hashShift = 32 - slotBits;
        m_items.reserve(count);
    }
    Item& Add(Item item) {
        const uint32_t hash = HashOf(item.*Key);
        uint32_t at = hash * 0x9E3779B1u >> m_hashShift;
        while (m_slots[at].index >= 0) at = (at + 1) & uint32_t(m_slots.size() - 1);
        m_slots[at] = {hash, int32_t(m_items.size())};
        return m_items.emplace_back(std::move(item));
    }

    std::vector<Item> m_items;
    std::vector<Slot> m_slots = std::vector<Slot>(2);
    int m_hashShift = 31;
};

template <class Row, auto Key>
class UniqueTable : public KeyedList<Row, Key> {
public:
    using RowClass = Row;
    bool Fill(std::vector<Row> rows) {  // false if two rows have the same key
        this->Reserve(rows.size());
        for (Row& row : rows) {
            if (this->Find(row.*Key)) return false;
            this->Add(std::move(row));
        }
        return true;
    }
};

template <class Row, class KeyType>
struct Group {
    KeyType key{};
    std::vector<Row> rows;
};

template <class Row, auto Key, class KeyType = std::remove_cvref_t<decltype(std::declval<Row&>().*Key)>>
class GroupedTable : public KeyedList<Group<Row, KeyType>, &Group<Row, KeyType>::key> {
public:
    using RowClass = Row;
    bool Fill(std::vector<Row> rows) {
        this->Reserve(rows.size());
        for (Row& row : rows) {
            auto* group = const_cast<Group<Row, KeyType>*>(this->Find(row.*Key));
            if (!group) group = &this->Add({row.*Key, {}});
            group->rows.push_back(std::move(row));
        }
        return true;
    }
};

}  // namespace NORQ::ReferenceTable
