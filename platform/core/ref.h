#pragma once
#include <compare>
#include <cstdint>
#include <span>
#include <string_view>
#include <typeinfo>

class Value;
class Tracked;

struct RefBlock {
    Tracked* target;
    uint32_t count;
    bool isOwned = false;  // the target ends with its last reference
};
RefBlock* NewBlock(Tracked* target);
void FreeBlock(RefBlock* block);  // side by side: half the cache lines
[[noreturn]] void ThrowEmptyReference(const std::type_info& type);

class Tracked {
public:
    Tracked() = default;
    Tracked(const Tracked&) {}
    Tracked& operator=(const Tracked&) { return *this; }
    virtual ~Tracked() {
        if (m_block) {
            m_block->target = nullptr;
            Release(m_block);
        }
    }
    virtual bool Receive(std::string_view operation, std::span<const Value> arguments);

    RefBlock* Block() const {
        if (!m_block) m_block = NewBlock(const_cast<Tracked*>(this));
        return m_block;
    }
    static void Release(RefBlock* block);

protected:
    void Forget() { Block()->target = nullptr; }  // every reference tests false from now on
private:
    mutable RefBlock* m_block = nullptr;
};

class AnyRef {
public:
    AnyRef() = default;
    explicit AnyRef(RefBlock* block) : m_block(block) {
        if (m_block) ++m_block->count;
    }
    AnyRef(const AnyRef& other) : AnyRef(other.m_block) {}
    AnyRef(AnyRef&& other) noexcept : m_block(other.m_block) { other.m_block = nullptr; }
    AnyRef& operator=(AnyRef other) noexcept {
        auto* b = m_block;
        m_block = other.m_block;
        other.m_block = b;
        return *this;
    }
    ~AnyRef() {
        if (m_block) Tracked::Release(m_block);
    }
    explicit operator bool() const { return m_block && m_block->target; }
    Tracked* Target() const { return m_block ? m_block->target : nullptr; }
    RefBlock* m_block = nullptr;
};

template <class T>
class Ref : public AnyRef {
public:
    using Target_ = T;
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* target) : AnyRef(target ? static_cast<const Tracked*>(target)->Block() : nullptr) {}
    template <class U>
    requires std::is_convertible_v<U*, T*> Ref(const Ref<U>& other) : AnyRef(other) {}
    T* operator->() const {
        Tracked* target = Target();
        if (!target) [[unlikely]]
            ThrowEmptyReference(typeid(T));
        return static_cast<T*>(target);
    }
    T& operator*() const { return *operator->(); }
    template <class U>
    Ref<U> As() const {
        return Ref<U>(dynamic_cast<U*>(Target()));
    }
    bool operator==(const Ref& other) const { return m_block == other.m_block; }
    bool operator==(std::nullptr_t) const = delete;  // a dead reference is not an empty one: test with if (ref)
};

template <class T>
struct std::hash<Ref<T>> {
    size_t operator()(const Ref<T>& ref) const { return reinterpret_cast<size_t>(ref.m_block) >> 4; }
};
