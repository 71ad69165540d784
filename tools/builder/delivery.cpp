#include "tools/builder/delivery.h"

#include "core/type.h"
#include "io/json.h"
#include "tools/builder/disk.h"

template <class T>
static void Take(const Value& from, T& to) {
    auto value = from.As<T>();
    if (!value) throw DataError("has a part of the wrong kind: " + WriteJson(from));
    to = std::move(*value);
}

template <class T>
static void Take(const Value& from, std::map<std::string, T>& to) {
    const auto* members = from.If<Value::Record>();
    if (!members) throw DataError("has a part that is no record: " + WriteJson(from));
    for (const auto& [name, value] : *members) Take(value, to[name]);
}

static void Read(const Value& json, Delivery& to) {
    const auto* parts = json.If<Value::Record>();
    if (!parts) throw DataError("is no record");
    for (const auto& [key, value] : *parts) {
        if (key == "ship")
            Take(value, to.ship);
        else if (key == "skip")
            Take(value, to.skip);
        else if (key == "preload")
            Take(value, to.preload);
        else if (key == "uses")
            Take(value, to.uses);
        else
            throw DataError("\"" + key + "\" is no part of a delivery");
    }
}

Delivery ReadDelivery(const Path& file) {
    Delivery delivery;
    if (!std::filesystem::exists(file)) return delivery;
    try {
        Read(ReadJson(ReadText(file)), delivery);
    } catch (const DataError& problem) {
        throw SourceError(file, problem.what());
    }
    return delivery;
}
