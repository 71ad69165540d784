// References that test false once their target is destroyed.
#pragma once
#include <compare>
#include <cstdint>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <typeinfo>

class Value;
class Tracked;

class EmptyReference : public std::runtime_error {  // thrown when an empty or dead reference is used
public:
    using runtime_error::runtime_error;
};
[[noreturn]] void ThrowEmptyReference(const std::type_info& type);
std::string ClassName(const std::type_info& type);  // the class name without namespaces

// Shared by references to one target. Blocks are allocated side by side, so many references touch few cache lines.
struct RefBlock {
    Tracked* target;
    uint32_t count;        // number of references, plus 1 until the target is destroyed or the Lease ends
    bool isOwned = false;  // the target is deleted with its last reference
};

class Tracked {  // base of all classes that a Ref can point to; main thread only
public:
    Tracked() = default;
    Tracked(const Tracked&) {}
    Tracked& operator=(const Tracked&) { return *this; }
    virtual ~Tracked() {
        if (m_block) End();
    }
    virtual bool Receive(std::string_view operation, std::span<const Value> arguments);

    RefBlock* GetBlock() const {
        if (!m_block) m_block = NewBlock(const_cast<Tracked*>(this));
        return m_block;
    }
    static void Release(RefBlock* block);

protected:
    void Forget() { GetBlock()->target = nullptr; }  // references test false from now on

private:
    friend class Lease;
    static RefBlock* NewBlock(Tracked* target);
    void End();
    mutable RefBlock* m_block = nullptr;
};

class AnyRef {  // the part of Ref that does not depend on the target's class
public:
    AnyRef() = default;
    explicit AnyRef(RefBlock* block) : m_block(block) {
        if (m_block) ++m_block->count;
    }
    AnyRef(const AnyRef& other) : AnyRef(other.m_block) {}
    AnyRef(AnyRef&& other) noexcept : m_block(other.m_block) { other.m_block = nullptr; }
    AnyRef& operator=(AnyRef other) noexcept {
        auto* oldBlock = m_block;
        m_block = other.m_block;
        other.m_block = oldBlock;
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
    Ref(T* target) : AnyRef(target ? static_cast<const Tracked*>(target)->GetBlock() : nullptr) {}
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
    Ref<U> As() const {  // null when the target is not a U
        return Ref<U>(dynamic_cast<U*>(Target()));
    }
    bool operator==(const Ref& other) const { return m_block == other.m_block; }  // works for destroyed targets, too
    bool operator==(std::nullptr_t) const = delete;  // a dead reference is not an empty one: test with if (ref)
};

class Lease {  // gives out references that expire at End(), even if their target still exists
public:
    Lease() = default;
    Lease(const Lease&) {}
    Lease& operator=(const Lease&) { return *this; }
    ~Lease() { End(); }
    Ref<Tracked> RefTo(Tracked* target);  // pass the same target in each call until End()
    void End();                           // all its references test false from now on

private:
    RefBlock* m_block = nullptr;
};

template <class T>
struct std::hash<Ref<T>> {
    size_t operator()(const Ref<T>& ref) const { return reinterpret_cast<size_t>(ref.m_block) >> 4; }
};
