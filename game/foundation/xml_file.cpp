/*
 * Keeps a tree of named elements in memory and exchanges it with a cache file. Loading goes from
 * Files::Read() through Scramble(), if the file is scrambled, to Xml::Parse(), and Save() goes the
 * opposite way. The typed getters convert the text of the element that GetNode() finds, and the
 * typed setters end in SetString(). m_isXts is fixed by the constructor and decides both the
 * extension and the scrambling.
 */
#include "game/foundation/xml_file.h"

#include <algorithm>

#include "core/text.h"
#include "io/settings.h"

// XORs the content with the build's key. A second call restores it.
static Bytes Scramble(Bytes content) {
    const std::string key = Settings::Get<FoundationSettings>("foundation").scrambleKey;
    if (key.empty()) throw DataError("foundation.scrambleKey is empty");
    // The key repeats: with 9 letters, byte 9 uses key[0] again. An empty key would make this a
    // division by zero, hence the exception above.
    for (size_t i = 0; i < content.size(); ++i) content[i] ^= uint8_t(key[i % key.size()]);
    return content;
}

XmlFile::XmlFile(const std::string& fileName, IsScrambled isScrambled) : m_isXts(isScrambled) {
    if (IsExist(fileName, isScrambled))
        Load(fileName);
    else
        Create(fileName);
}

Path XmlFile::PathOf(const std::string& fileName, bool isScrambled) {
    return DataFolders::Get().cache / (fileName + (isScrambled ? ".xts" : ".xml"));
}

bool XmlFile::IsExist(const std::string& fileName, IsScrambled isScrambled) {
    return Files::Exists(PathOf(fileName, isScrambled));
}

bool XmlFile::Create(const std::string& fileName) {
    m_fileName = fileName;
    m_document = {.name = "data"};
    return Save();
}

void XmlFile::Load(const std::string& fileName) {
    std::optional<Bytes> content = Files::Read(PathOf(fileName, m_isXts));
    // A missing file leaves the document and the file name as they were.
    if (!content) return;
    m_fileName = fileName;
    if (m_isXts) content = Scramble(std::move(*content));
    // An empty file counts as a document without settings.
    m_document = content->empty() ? Xml{.name = "data"} : Xml::Parse(ToText(*content));
}

bool XmlFile::Save() const {
    const std::string text = m_document.Write();
    Bytes content(text.begin(), text.end());
    return Files::Replace(PathOf(m_fileName, m_isXts), m_isXts ? Scramble(std::move(content)) : content);
}

void XmlFile::Delete() { Files::Delete(PathOf(m_fileName, m_isXts)); }

// -- elements

const Xml* XmlFile::GetNode(const Key& key) const {
    const Xml* node = &m_document;
    for (const std::string& name : key)
        if (node) node = node->Find(name);
    // An empty key ends at the root, which isn't a setting and is reported as missing.
    return node == &m_document ? nullptr : node;
}

void XmlFile::DeleteNode(const Key& key) {
    const Xml* node = GetNode(key);
    if (!node) return;
    Xml* parent = &m_document;
    // GetNode() has found the whole path, so Find() can't return null here.
    for (size_t i = 0; i + 1 < key.size(); ++i) parent = parent->Find(key[i]);
    // The children lie in one array, so the difference of the pointers is the index. Erasing moves
    // the later siblings and invalidates pointers to them from GetNode().
    parent->children.erase(parent->children.begin() + (node - parent->children.data()));
}

void XmlFile::SetString(const Key& key, const std::string& value) {
    Xml* node = &m_document;
    for (const std::string& name : key) {
        Xml* child = node->Find(name);
        // Creates what is missing on the way: {"audio", "volume"} in an empty document adds both
        // elements, and the inner one receives the value. Adding can move the siblings, so don't
        // keep pointers from GetNode() across this call.
        node = child ? child : &node->children.emplace_back(Xml{.name = name});
    }
    if (node != &m_document) node->text = value;
}

std::string XmlFile::GetString(const Key& key) const {
    const Xml* node = GetNode(key);
    return node ? node->text : "";
}

// -- values

template <class T>
static T Read(const Xml* node) {
    if (!node) return {};
    if (const std::optional<T> value = Parse<T>(node->text)) return *value;
    throw DataError("The setting " + node->name + " has an invalid value: " + node->text);
}

int32_t XmlFile::GetInt(const Key& key) const { return Read<int32_t>(GetNode(key)); }
float XmlFile::GetFloat(const Key& key) const { return Read<float>(GetNode(key)); }
double XmlFile::GetDouble(const Key& key) const { return Read<double>(GetNode(key)); }
bool XmlFile::GetBoolean(const Key& key) const { return Read<bool>(GetNode(key)); }
void XmlFile::SetInt(const Key& key, int32_t value) { SetString(key, std::to_string(value)); }
void XmlFile::SetFloat(const Key& key, float value) { SetString(key, Format("{0}", value)); }
void XmlFile::SetDouble(const Key& key, double value) { SetString(key, Format("{0}", value)); }
