/*
 * Converts between XML text and a tree of Xml values by way of a temporary pugixml document. Parse
 * copies the document's root element recursively, and Write fills a new document from the tree and
 * prints it without indentation.
 */
#include "io/xml.h"

#include <pugixml.hpp>
#include <sstream>
#include <utility>

#include "core/bytes.h"

static constexpr int MAX_NESTING = 100;
// Text of mere white space is kept if it is an element's sole content, as in "<a> </a>", but
// dropped between elements.
static constexpr unsigned PARSE_OPTIONS = pugi::parse_default | pugi::parse_ws_pcdata_single;

static Xml Copy(const pugi::xml_node& node, int level) {
    // Limits the recursion, and so the stack that a deeply nested text can use. The root is level
    // 1, so level 101 throws.
    if (level > MAX_NESTING) throw DataError("The XML has too many levels");
    Xml copy{node.name(), "", {}};
    for (const pugi::xml_node& child : node) {
        if (child.type() == pugi::node_element)
            copy.children.push_back(Copy(child, level + 1));
        else
            copy.text += child.value();
    }
    return copy;
}

Xml Xml::Parse(std::string_view text) {
    pugi::xml_document document;
    const pugi::xml_parse_result result = document.load_buffer(text.data(), text.size(), PARSE_OPTIONS);
    if (!result) throw DataError("The XML is damaged at byte " + std::to_string(result.offset));
    const pugi::xml_node root = document.document_element();
    if (!root) throw DataError("The XML is empty");
    return Copy(root, 1);
}

static void Fill(pugi::xml_node node, const Xml& element) {
    node.set_name(element.name.c_str());
    // Text goes before the children, because the tree doesn't store its place among them: "x<b/>y"
    // is read as the text "xy" and written as "xy<b/>".
    if (!element.text.empty()) node.append_child(pugi::node_pcdata).set_value(element.text.c_str());
    for (const Xml& child : element.children) Fill(node.append_child(pugi::node_element), child);
}

std::string Xml::Write() const {
    pugi::xml_document document;
    Fill(document.append_child(pugi::node_element), *this);
    std::ostringstream out;
    document.save(out, "", pugi::format_raw, pugi::encoding_utf8);
    return out.str();
}

const Xml* Xml::Find(std::string_view child) const {
    for (const Xml& element : children)
        if (element.name == child) return &element;
    return nullptr;
}
Xml* Xml::Find(std::string_view child) { return const_cast<Xml*>(std::as_const(*this).Find(child)); }
