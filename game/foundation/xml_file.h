// Saves settings in the game's cache folder, as plain XML ("xml") or scrambled with the build's key ("xts").
//
// A key can be a path through nested elements. Changes stay in memory until `Save`.
#pragma once
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "core/flag.h"
#include "core/type_fwd.h"
#include "io/files.h"
#include "io/xml.h"

// Section "foundation" of the build's settings.
struct FoundationSettings {
    std::string scrambleKey;  // 9 lower-case letters
    FIELDS(scrambleKey)
};

class XmlFile {
public:
    class Key : public std::vector<std::string> {
    public:
        Key(const char* name) : vector{name} {}
        Key(std::string name) : vector{std::move(name)} {}
        Key(std::initializer_list<std::string> path) : vector(path) {}
    };

    using IsScrambled = Flag<struct ScrambledTag>;
    // Creates a missing file; throws DataError for a damaged one.
    XmlFile(const std::string& fileName, IsScrambled isScrambled);
    static bool IsExist(const std::string& fileName, IsScrambled isScrambled);
    bool Create(const std::string& fileName);
    void Load(const std::string& fileName);
    [[nodiscard]] bool Save() const;
    void Delete();

    // A missing element returns "", 0 or false. Text that can't be converted throws DataError.
    std::string GetString(const Key& key) const;
    int32_t GetInt(const Key& key) const;
    float GetFloat(const Key& key) const;
    double GetDouble(const Key& key) const;
    bool GetBoolean(const Key& key) const;
    void SetString(const Key& key, const std::string& value);
    void SetInt(const Key& key, int32_t value);
    void SetFloat(const Key& key, float value);
    void SetDouble(const Key& key, double value);
    void SetBoolean(const Key& key, bool value) { SetString(key, value ? "True" : "False"); }

    bool IsExistKey(const Key& key) const { return GetNode(key); }
    void DeleteNode(const Key& key);  // with its children
    const Xml* GetNode(const Key& key) const;

private:
    static Path PathOf(const std::string& fileName, bool isScrambled);

    Xml m_document{.name = "data"};
    std::string m_fileName;
    bool m_isXts;
};
