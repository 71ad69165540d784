/*
 * Manages the blocks through which references find their target. A new block counts its Tracked
 * object or Lease as 1, each AnyRef adds 1, and at 0 the block returns to a free list. A block
 * therefore outlives its target while references remain, and these test false because its `target`
 * is null.
 */
#include "core/ref.h"

#include <cxxabi.h>

#include <cstdlib>
#include <utility>

static RefBlock* s_freeBlocks = nullptr;  // a list of free blocks, linked through `target`

static void Free(RefBlock* block) {
    block->target = reinterpret_cast<Tracked*>(s_freeBlocks);
    s_freeBlocks = block;
}

RefBlock* Tracked::NewBlock(Tracked* target) {
    constexpr int blockCount = 1024;
    if (!s_freeBlocks) {
        auto* blocks = new RefBlock[blockCount];
        // Goes backwards, so that the list hands out the blocks in the order of their addresses.
        for (int i = blockCount; i-- > 0;) Free(&blocks[i]);
    }
    RefBlock* block = s_freeBlocks;
    s_freeBlocks = reinterpret_cast<RefBlock*>(block->target);
    *block = {target, 1};
    return block;
}

void Tracked::Release(RefBlock* block) {
    const uint32_t referenceCount = --block->count;
    if (referenceCount == 0)
        Free(block);
    else if (referenceCount == 1 && block->isOwned && block->target)
        delete block->target;  // no reference is left: the last count is for the target itself
}

void Tracked::End() {
    // Both fields are cleared before Release, which could otherwise delete a target that is
    // already being destroyed.
    m_block->target = nullptr;
    m_block->isOwned = false;
    Release(m_block);
}

Ref<Tracked> Lease::RefTo(Tracked* target) {
    if (!m_block) m_block = Tracked::NewBlock(target);
    Ref<Tracked> ref;
    // Ref's constructor from a pointer would use the target's own block, which Lease::End doesn't
    // clear.
    static_cast<AnyRef&>(ref) = AnyRef(m_block);
    return ref;
}

void Lease::End() {
    if (!m_block) return;
    m_block->target = nullptr;
    Tracked::Release(std::exchange(m_block, nullptr));
}

bool Tracked::Receive(std::string_view, std::span<const Value>) { return false; }

std::string ClassName(const std::type_info& type) {
    char* readableName = abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr);
    std::string name = readableName ? readableName : type.name();
    std::free(readableName);
    auto isWordCharacter = [](char c) { return std::isalnum(uint8_t(c)) || c == '_'; };
    // "core::Ref<game::Unit>" becomes "Ref<game::Unit>", then "Ref<Unit>".
    for (size_t at; (at = name.find("::")) != name.npos;) {
        size_t first = at;
        if (first && name[first - 1] == ')')  // "(anonymous namespace)"
            first = name.rfind('(', first);
        else
            while (first && isWordCharacter(name[first - 1])) --first;
        name.erase(first, at + 2 - first);
    }
    return name;
}

void ThrowEmptyReference(const std::type_info& type) { throw EmptyReference("empty reference to " + ClassName(type)); }
