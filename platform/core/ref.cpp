#include "core/ref.h"
#include <cxxabi.h>
#include <stdexcept>
#include <string>
struct EmptyReference : std::runtime_error {
    using runtime_error::runtime_error;
};
void ThrowEmptyReference(const std::type_info& type) {
    char* name = abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr);
    std::string text = name ? name : type.name();
    free(name);
    throw EmptyReference("empty reference to " + text);
}
bool Tracked::Receive(std::string_view, std::span<const Value>) { return false; }

static RefBlock* s_free = nullptr;
RefBlock* NewBlock(Tracked* target) {
    if (!s_free) {
        auto* many = new RefBlock[1024];
        for (int i = 1024; i-- > 0;) {
            many[i].target = reinterpret_cast<Tracked*>(s_free);
            s_free = &many[i];
        }
    }
    RefBlock* b = s_free;
    s_free = reinterpret_cast<RefBlock*>(b->target);
    *b = {target, 1};
    return b;
}
void FreeBlock(RefBlock* b) {
    b->target = reinterpret_cast<Tracked*>(s_free);
    s_free = b;
}
void Tracked::Release(RefBlock* block) {
    const uint32_t left = --block->count;
    if (left == 0)
        FreeBlock(block);
    else if (left == 1 && block->isOwned && block->target)
        delete block->target;  // which holds the last count itself
}
