/*
 * Turns JSON text into a Value and back. For reading, nlohmann's parser reports each token to
 * ValueBuilder, which puts values straight into the innermost open container and keeps a stack of
 * pointers to the open ones. For writing, Writer visits the Value, calls itself for the contents
 * of lists and records, and appends everything to one string. Not everything survives a round
 * trip: references, infinities and NaN are written as null, and a DateTime as text.
 */
#include "io/json.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <nlohmann/json.hpp>
#include <unordered_map>

#include "core/bytes.h"

namespace {
// The outermost container is the first level: 100 are accepted, and the 101st throws. This also
// bounds how deep Writer recurses for a Value that was read from JSON.
constexpr std::size_t MAX_NESTING = 100;

// The last value wins but takes the place of the first: {"a":1,"b":2,"a":3} becomes {"a":3,"b":2}.
void RemoveDuplicates(Value::Record& record) {
    std::unordered_map<std::string, std::size_t> indices;
    Value::Record uniqueMembers;
    for (auto& [name, value] : record) {
        const auto [found, isNew] = indices.try_emplace(name, uniqueMembers.size());
        if (isNew)
            uniqueMembers.emplace_back(name, std::move(value));
        else
            uniqueMembers[found->second].second = std::move(value);
    }
    // The names were copied, not moved, so without duplicates the record only lacks its values,
    // which return to their places.
    if (uniqueMembers.size() != record.size())
        record = std::move(uniqueMembers);
    else
        for (std::size_t i = 0; i < record.size(); ++i) record[i].second = std::move(uniqueMembers[i].second);
}
// True may only mean that RemoveDuplicates must look, which takes less work for long records than
// comparing pairs. Up to 16 members need at most 120 comparisons.
bool MayHaveDuplicates(const Value::Record& record) {
    if (record.size() > 16) return true;  // too many to compare each with each
    for (std::size_t i = 1; i < record.size(); ++i)
        for (std::size_t j = 0; j < i; ++j)
            if (record[i].first == record[j].first) return true;
    return false;
}

// Builds the Value while nlohmann parses the text, instead of converting nlohmann's own tree afterwards.
class ValueBuilder : public nlohmann::json_sax<nlohmann::ordered_json> {
public:
    explicit ValueBuilder(std::string_view text) : m_text(text) {}
    Value result;

    bool null() override { return Put(Value()); }
    bool boolean(bool value) override { return Put(Value(value)); }
    bool number_integer(number_integer_t value) override { return Put(Value(value)); }
    // The parser calls this for integers without a minus sign. 9223372036854775807 still fits into
    // std::int64_t; anything above becomes a double and may be rounded.
    bool number_unsigned(number_unsigned_t value) override {
        return Put(value > number_unsigned_t(INT64_MAX) ? Value(double(value)) : Value(std::int64_t(value)));
    }
    bool number_float(number_float_t value, const string_t&) override { return Put(Value(value)); }
    bool string(string_t& value) override { return Put(Value(std::move(value))); }
    bool binary(binary_t&) override { return false; }

    bool start_object(std::size_t) override { return OpenContainer(Value(Value::Record())); }
    bool key(string_t& name) override {
        // The empty Value is a placeholder: Insert overwrites the last member's value with what
        // follows the name.
        std::get<Value::Record>(m_openContainers.back()->data).emplace_back(std::move(name), Value());
        return true;
    }
    bool end_object() override {
        auto& record = std::get<Value::Record>(m_openContainers.back()->data);
        if (MayHaveDuplicates(record)) RemoveDuplicates(record);
        m_openContainers.pop_back();
        return true;
    }
    bool start_array(std::size_t) override { return OpenContainer(Value(Value::List())); }
    bool end_array() override {
        m_openContainers.pop_back();
        return true;
    }
    bool parse_error(std::size_t offset, const std::string&, const nlohmann::detail::exception&) override {
        // Doesn't quote the text, which may be secret.
        const auto line = 1 + std::ranges::count(m_text.substr(0, offset), '\n');
        throw DataError("The JSON is damaged in line " + std::to_string(line) + ", at byte " + std::to_string(offset));
    }

private:
    // Returns the address where the value now lies, so that OpenContainer remembers the stored
    // container and not its moved-from argument. The pointer is never null, so Put turns it into
    // true, which tells the parser to go on.
    Value* Insert(Value value) {
        if (m_openContainers.empty()) return &(result = std::move(value));
        if (auto* list = std::get_if<Value::List>(&m_openContainers.back()->data))
            return &list->emplace_back(std::move(value));
        return &(std::get<Value::Record>(m_openContainers.back()->data).back().second = std::move(value));
    }
    bool Put(Value value) { return Insert(std::move(value)); }
    bool OpenContainer(Value container) {
        if (m_openContainers.size() == MAX_NESTING) throw DataError("The JSON has too many levels");
        m_openContainers.push_back(Insert(std::move(container)));
        return true;
    }
    const std::string_view m_text;
    std::vector<Value*> m_openContainers;  // stay valid: a container gets no new members while an inner one is open
};

// JSON with float numbers. As a double, the float 0.1 would be written as 0.10000000149011612.
using FloatJson = nlohmann::basic_json<std::map, std::vector, std::string, bool, std::int64_t, std::uint64_t, float>;
template <class Json, class T>
void WriteNumber(T value, std::string& out) {
    out += std::isfinite(value) ? Json(value).dump() : "null";
}

void WriteText(const std::string& text, std::string& out) {
    const bool needsNoEscapes =
        std::all_of(text.begin(), text.end(), [](char c) { return c >= 32 && c < 127 && c != '"' && c != '\\'; });
    if (needsNoEscapes)
        out.append(1, '"').append(text).append(1, '"');
    else
        out += nlohmann::json(text).dump(-1, ' ', true, nlohmann::json::error_handler_t::replace);
}

struct Writer {
    std::string& out;

    void operator()(std::monostate) const { out += "null"; }
    void operator()(bool value) const { out += value ? "true" : "false"; }
    void operator()(std::int64_t value) const { out += std::to_string(value); }
    void operator()(float value) const { WriteNumber<FloatJson>(value, out); }
    void operator()(double value) const { WriteNumber<nlohmann::json>(value, out); }
    void operator()(const std::string& value) const { WriteText(value, out); }
    void operator()(DateTime value) const { WriteText(value.ToText(), out); }
    void operator()(const Ref<Tracked>&) const { out += "null"; }  // references are only valid while the program runs
    void operator()(const Value::List& list) const {
        out += '[';
        for (const Value& item : list) {
            // Compares addresses, not values: in [1,1] the second item equals the first but still
            // needs a comma.
            if (&item != &list.front()) out += ',';
            std::visit(*this, item.data);
        }
        out += ']';
    }
    void operator()(const Value::Record& record) const {
        out += '{';
        for (const auto& member : record) {
            if (&member != &record.front()) out += ',';
            WriteText(member.first, out);
            out += ':';
            std::visit(*this, member.second.data);
        }
        out += '}';
    }
};
}  // namespace

Value ReadJson(std::string_view text) {
    ValueBuilder builder(text);
    if (!nlohmann::ordered_json::sax_parse(text, &builder)) throw DataError("The JSON is damaged");
    return std::move(builder.result);
}

// Damaged text and the text null give the same result, so callers that must tell them apart need
// ReadJson.
Value TryReadJson(std::string_view text) try { return ReadJson(text); } catch (const DataError&) {
    return {};
}

std::string WriteJson(const Value& value) {
    std::string out;
    std::visit(Writer{out}, value.data);
    return out;
}
