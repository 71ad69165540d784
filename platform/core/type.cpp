#include "core/type.h"
#include <charconv>
#include <cmath>
#include <cstring>
#include <map>

const Type& Type::Ready() const {
    if (!isReady && fill) {
        auto& t = const_cast<Type&>(*this);
        t.isReady = true;
        fill(t);
    }
    return *this;
}
bool Type::Is(const Type& other) const {
    for (const Type* t = this; t; t = t->base)
        if (t == &other) return true;
    return false;
}

void CopyBase(Type& type) {
    if (type.base) {
        type.base->Ready();
        type.fields = type.base->fields;
        type.operations = type.base->operations;
    }
}
void AddField(Type& type, const char* name, const Type& (*of)(), size_t offset) {
    for (auto& f : type.fields)
        if (f.name == name) return;
    type.fields.push_back({name, &of(), offset});
}
void AddOperation(Type& type, const char* name, AnyOperation operation,
                  bool (*call)(Tracked*, AnyOperation, std::span<const Value>)) {
    std::erase_if(type.operations, [&](auto& o) { return o.name == name; });
    type.operations.push_back({name, operation, call});
}
static std::vector<std::string> NamesOf(const Type& type) {
    std::vector<std::string> out;
    std::string text = type.names ? type.names->names : "", one;
    for (char c : text + ",")
        if (c == ',') {
            out.push_back(one);
            one.clear();
        } else if (c != ' ')
            one += c;
    return out;
}
std::string NameOfEnum(const Type& type, int64_t value) {
    if (type.names)
        for (int i = 0; i < type.names->count; ++i)
            if (type.names->values[i] == value) return NamesOf(type)[size_t(i)];
    return std::to_string(value);
}
std::optional<int64_t> FromNameOfEnum(const Type& type, std::string_view name) {
    auto names = NamesOf(type);
    for (size_t i = 0; type.names && i < size_t(type.names->count); ++i)
        if (names[i] == name) return type.names->values[i];
    int64_t v;
    auto r = std::from_chars(name.data(), name.data() + name.size(), v);
    return r.ec == std::errc() && r.ptr == name.data() + name.size() ? std::optional(v) : std::nullopt;
}

static int64_t ReadInt(const Type& t, const void* d) {
    int64_t v = 0;
    std::memcpy(&v, d, t.size);  // little-endian
    if (t.isSigned && t.size < 8) {
        int shift = int(64 - 8 * t.size);
        v = int64_t(uint64_t(v) << shift) >> shift;
    }
    return v;
}
static bool WriteInt(const Type& t, void* d, int64_t v) {
    if (t.size < 8) {
        int bits = int(8 * t.size);
        int64_t low = t.isSigned ? -(int64_t(1) << (bits - 1)) : 0,
                high = t.isSigned ? (int64_t(1) << (bits - 1)) - 1 : (int64_t(1) << bits) - 1;
        if (v < low || v > high) return false;
    } else if (!t.isSigned && v < 0)
        return false;
    std::memcpy(d, &v, t.size);
    return true;
}
static std::optional<double> Number(const Value& v) {
    if (auto* i = v.If<int64_t>()) return double(*i);
    if (auto* f = v.If<float>()) return *f;
    if (auto* d = v.If<double>()) return *d;
    return std::nullopt;
}
static std::optional<int64_t> Whole(const Value& v) {
    if (auto* i = v.If<int64_t>()) return *i;
    if (auto n = Number(v); n && std::floor(*n) == *n && std::abs(*n) < 9.2e18) return int64_t(*n);
    return std::nullopt;
}

Variable Variable::Find(std::string_view path) const {
    if (!data || path.empty()) return *this;
    size_t dot = path.find('.');
    auto head = path.substr(0, dot), rest = dot == path.npos ? std::string_view() : path.substr(dot + 1);
    const Type& t = type->Ready();
    if (t.kind == EKind::List) {
        size_t i = 0;
        auto r = std::from_chars(head.data(), head.data() + head.size(), i);
        if (r.ec != std::errc() || r.ptr != head.data() + head.size() || i >= t.count(data)) return {};
        return Variable{t.item, t.at(data, i)}.Find(rest);
    }
    if (t.kind == EKind::Vector) {
        static constexpr std::string_view axes = "xyzwrgba";
        size_t i = head.size() == 1 ? axes.find(head[0]) : axes.npos;
        if (i != axes.npos) i %= 4;
        return i * 4 < t.size ? Variable{&TypeOf<float>(), static_cast<float*>(data) + i} : Variable{};
    }
    for (auto& f : t.fields)
        if (f.name == head) return Variable{f.type, static_cast<char*>(data) + f.offset}.Find(rest);
    return {};
}

Value Variable::Get() const {
    if (!data) return {};
    const Type& t = type->Ready();
    switch (t.kind) {
        case EKind::Truth: return *static_cast<bool*>(data);
        case EKind::Integer: return ReadInt(t, data);
        case EKind::Float:
            if (t.size == 4) return *static_cast<float*>(data);
            return *static_cast<double*>(data);
        case EKind::Text: return *static_cast<std::string*>(data);
        case EKind::Enumeration: return NameOfEnum(t, ReadInt(t, data));
        case EKind::DateTime: return *static_cast<DateTime*>(data);
        case EKind::Value: return *static_cast<Value*>(data);
        case EKind::Reference: {
            auto& r = *static_cast<AnyRef*>(data);
            return r ? Value(Ref<Tracked>(r.Target())) : Value();
        }
        case EKind::Optional: return t.count(data) ? Variable{t.item, t.at(data, 0)}.Get() : Value();
        case EKind::Vector: {
            Value::List l;
            for (size_t i = 0; i < t.size / 4; ++i) l.push_back(static_cast<float*>(data)[i]);
            return l;
        }
        case EKind::List: {
            Value::List l;
            for (size_t i = 0, n = t.count(data); i < n; ++i) l.push_back(Variable{t.item, t.at(data, i)}.Get());
            return l;
        }
        case EKind::Record: {
            Value::Record r;
            for (auto& f : t.fields)
                r.emplace_back(f.name, Variable{f.type, static_cast<char*>(data) + f.offset}.Get());
            return r;
        }
        default: return {};
    }
}

bool Variable::Set(const Value& value, const Resolver& resolve) const {
    if (!data) return false;
    const Type& t = type->Ready();
    switch (t.kind) {
        case EKind::Truth:
            if (auto* b = value.If<bool>()) return *static_cast<bool*>(data) = *b, true;
            return false;
        case EKind::Integer: {
            auto w = Whole(value);
            return w && WriteInt(t, data, *w);
        }
        case EKind::Float: {
            auto n = Number(value);
            if (!n) return false;
            if (t.size == 4)
                *static_cast<float*>(data) = float(*n);
            else
                *static_cast<double*>(data) = *n;
            return true;
        }
        case EKind::Text:
            if (auto* s = value.If<std::string>()) return *static_cast<std::string*>(data) = *s, true;
            return false;
        case EKind::Enumeration: {
            auto* s = value.If<std::string>();
            auto w = s ? FromNameOfEnum(t, *s) : Whole(value);
            return w && WriteInt(t, data, *w);
        }
        case EKind::DateTime:
            if (auto* d = value.If<DateTime>()) return *static_cast<DateTime*>(data) = *d, true;
            return false;
        case EKind::Value: return *static_cast<Value*>(data) = value, true;
        case EKind::Reference: {
            auto& ref = *static_cast<AnyRef*>(data);
            if (!value) return ref = AnyRef(), true;
            auto* direct = value.If<Ref<Tracked>>();
            Ref<Tracked> target = direct ? *direct : resolve ? resolve(t, value) : Ref<Tracked>();
            if (!target || !t.cast(target.Target())) return false;
            ref = target;
            return true;
        }
        case EKind::Optional:
            if (!value) return t.resize(data, 0);
            t.resize(data, 1);
            return Variable{t.item, t.at(data, 0)}.Set(value, resolve);
        case EKind::Vector: {
            auto* l = value.If<Value::List>();
            if (!l || l->size() != t.size / 4) return false;
            for (auto& v : *l)
                if (!Number(v)) return false;
            for (size_t i = 0; i < l->size(); ++i) static_cast<float*>(data)[i] = float(*Number((*l)[i]));
            return true;
        }
        case EKind::List: {
            auto* l = value.If<Value::List>();
            if (!l || !t.resize(data, 0) || !t.resize(data, l->size())) return false;
            bool all = true;
            for (size_t i = 0; i < l->size(); ++i) all &= Variable{t.item, t.at(data, i)}.Set((*l)[i], resolve);
            return all;
        }
        case EKind::Record: {
            auto* r = value.If<Value::Record>();
            if (!r) return false;
            bool all = true;
            for (auto& [name, v] : *r) {
                Variable f = Find(name);
                all &= f && f.Set(v, resolve);
            }
            return all;
        }
        case EKind::Event: {
            auto one = [&](const Value& v) {
                auto* r = v.If<Value::Record>();
                if (!r) return false;
                Ref<Tracked> target;
                std::string call;
                Value argument;
                static const Type anyTarget = [] {
                    Type a;
                    a.kind = EKind::Reference;
                    return a;
                }();
                for (auto& [name, x] : *r) {
                    if (name == "target") {
                        auto* d = x.If<Ref<Tracked>>();
                        target = d ? *d : resolve ? resolve(anyTarget, x) : Ref<Tracked>();
                    }
                    if (name == "call" && x.If<std::string>()) call = *x.If<std::string>();
                    if (name == "argument") argument = x;
                }
                if (!target || call.empty()) return false;
                static_cast<AnyEvent*>(data)->AddSending(std::make_shared<Sending>(Sending{target, call, argument}));
                return true;
            };
            if (auto* l = value.If<Value::List>()) {
                bool all = true;
                for (auto& v : *l) all &= one(v);
                return all;
            }
            return one(value);
        }
        default: return false;
    }
}
