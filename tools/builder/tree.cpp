/*
 * Parses indented template text into a tree of nodes, edits and merges such trees, and writes them
 * back as text. Field values stay unparsed strings throughout; only Placement interprets some of
 * them. Expand ties the parts together: it reads each included template with ReadTree, expands
 * that in turn, and uses Merge to lay the including object's own content over the copy. Merge
 * finds its counterparts with Child, so a node whose name is a path can change an object deep
 * inside a template.
 */
#include "tools/builder/tree.h"

#include <algorithm>

#include "world/notation.h"

namespace Content {

template <class T>
static T ReadValue(const std::string& text, T defaultValue) {
    // Read gets the address of the parameter, which is this function's own copy and so can carry
    // the result.
    Notation(text).Read({&TypeOf<T>(), &defaultValue}, {});
    return defaultValue;
}

const std::string* TreeNode::Field(std::string_view field) const {
    const auto found =
        std::find_if(fields.begin(), fields.end(), [&](const TreeField& one) { return one.name == field; });
    return found == fields.end() ? nullptr : &found->value;
}

std::string TreeNode::TakeField(std::string_view field) {
    const std::string* value = Field(field);
    if (!value) return {};
    // Copies the text before the erasure, because `value` points into `fields`.
    std::string text = *value;
    std::erase_if(fields, [&](const TreeField& one) { return one.name == field; });
    return text;
}

Matrix4 TreeNode::Placement() const {
    const auto readVector = [&](std::string_view field, Vector3 defaultValue) {
        const std::string* value = Field(field);
        return value ? ReadValue(*value, defaultValue) : defaultValue;
    };
    // The matrices apply from right to left: scale first, then rotation, then translation. A
    // missing field counts as its neutral value, so a node without fields gets the identity
    // matrix.
    const Matrix4 placement = translate(Matrix4(1), readVector("position", Vector3(0)));
    return scale(placement * mat4_cast(FromAngles(readVector("angles", Vector3(0)))), readVector("scale", Vector3(1)));
}

const TreePart* TreeNode::Part(std::string_view type) const {
    const auto found = std::find_if(parts.begin(), parts.end(), [&](const TreePart& one) { return one.type == type; });
    return found == parts.end() ? nullptr : &*found;
}

TreeNode* TreeNode::Child(std::string_view child) {
    // A direct child with exactly this name wins, even if the name contains a slash. Only then is
    // a slash taken as a separator, and each piece is searched on all levels below the previous
    // find: "Arm/Hand" also finds Arm/Elbow/Hand.
    const auto found =
        std::find_if(children.begin(), children.end(), [&](const TreeNode& one) { return one.name == child; });
    if (found != children.end()) return &*found;
    TreeNode* node = child.find('/') == child.npos ? nullptr : this;
    while (node && !child.empty()) {
        const std::size_t end = std::min(child.find('/'), child.size());
        node = node->FindNearest(child.substr(0, end));
        // Skips the slash too. After the last piece there is none, so the limit leaves an empty
        // text, which ends the loop.
        child.remove_prefix(std::min(end + 1, child.size()));
    }
    return node;
}

TreeNode* TreeNode::FindNearest(std::string_view wantedName) {
    // Searches level by level, so the match closest to this node wins. The loop uses an index
    // because push_back may move the queue's elements.
    std::vector<TreeNode*> queue{this};
    for (std::size_t i = 0; i < queue.size(); ++i)
        for (TreeNode& child : queue[i]->children) {
            if (child.name == wantedName) return &child;
            queue.push_back(&child);
        }
    return nullptr;
}

static void ReadFields(Notation& line, std::vector<TreeField>& to) {
    while (line.Peek()) {
        std::string name = line.ReadName();
        line.Expect('=');
        std::string value(line.SkipValue());
        to.push_back({std::move(name), std::move(value)});
    }
}

static TreeNode ReadNode(Notation& line, int number) {
    TreeNode node;
    node.line = number;
    line.Expect('-');
    // A path stays one node whose name contains the slashes; Child resolves it when the trees are
    // merged.
    for (const std::string& piece : line.ReadPath()) node.name += (node.name.empty() ? "" : "/") + piece;
    if (line.CurrentChar() == '[') node.name += line.SkipValue();
    if (line.Peek() == '<') node.include = line.ReadAssetName();
    ReadFields(line, node.fields);
    return node;
}

std::vector<TreeNode> ReadTree(const Path& file, std::string_view text, std::vector<TreeField>* head) {
    TreeNode topNode;
    struct OpenNode {
        int indent;
        TreeNode* node;
    };
    // The stack holds the chain of objects around the current line. The top node's indent of -1 is
    // below that of real lines, so the stack never runs empty. The pointers stay valid although
    // `children` grows: with indents 0, 2, 2, the first node at 2 is popped before its sibling is
    // added to the same vector.
    std::vector<OpenNode> openNodes = {{-1, &topNode}};
    std::vector<TreeField>* lastFields = head;
    for (const NotationLine& source : ReadLines(text)) {
        Notation line(source.text);
        try {
            // Such a line continues the object or component read last. Before the first one its
            // fields go to `head`, and without a `head` they are an error.
            if (source.hasOnlyFields) {
                if (!lastFields) throw ParseError{"these fields belong to no object"};
                ReadFields(line, *lastFields);
                continue;
            }
            while (openNodes.back().indent >= source.indent) openNodes.pop_back();
            TreeNode& parent = *openNodes.back().node;
            if (source.isObject) {
                parent.children.push_back(ReadNode(line, source.number));
                openNodes.push_back({source.indent, &parent.children.back()});
                lastFields = &parent.children.back().fields;
            } else {
                parent.parts.push_back({line.ReadName(), {}, source.number});
                ReadFields(line, parent.parts.back().fields);
                lastFields = &parent.parts.back().fields;
            }
        } catch (const ParseError& error) {
            throw SourceError(file, source.number, error.what());
        }
    }
    return std::move(topNode.children);
}

std::string Quote(std::string_view name) {
    // Quotes each piece of a path by itself, so that the slashes remain separators: Left arm/Hand
    // becomes "Left arm"/Hand. An empty piece becomes "".
    if (const std::size_t end = name.find('/'); end != name.npos)
        return Quote(name.substr(0, end)) + "/" + Quote(name.substr(end + 1));
    // The parameter is unsigned because isalnum is undefined for negative values, which the bytes
    // of non-ASCII letters can have as plain char.
    const bool isPlain = !name.empty() && std::all_of(name.begin(), name.end(), [](unsigned char c) {
        return std::isalnum(c) || c == '_' || c == '.' || c == '[' || c == ']';
    });
    if (isPlain) return std::string(name);
    std::string text = "\"";
    for (const char c : name) text += c == '"' || c == '\\' ? std::string("\\") + c : std::string(1, c);
    return text + '"';
}

std::string WriteTree(const TreeNode& node, int depth) {
    const std::string indent(std::size_t(depth) * 2, ' ');
    const auto fieldText = [](const std::vector<TreeField>& all) {
        std::string text;
        for (const TreeField& field : all) text += " " + field.name + "=" + field.value;
        return text;
    };
    std::string text = indent + "- " + Quote(node.name);
    if (!node.include.empty()) text += " <" + node.include + ">";
    text += fieldText(node.fields) + "\n";
    for (const TreePart& part : node.parts) text += indent + "  " + part.type + fieldText(part.fields) + "\n";
    for (const TreeNode& child : node.children) text += WriteTree(child, depth + 1);
    return text;
}

// A replaced value keeps its place in the list, so the order of the fields in `to` doesn't change.
static void Merge(std::vector<TreeField>& to, const std::vector<TreeField>& from) {
    for (const TreeField& field : from) {
        const auto match =
            std::find_if(to.begin(), to.end(), [&](const TreeField& other) { return other.name == field.name; });
        if (match == to.end())
            to.push_back(field);
        else
            match->value = field.value;
    }
}

// Leaves the name, include and line of `to` as they are; Expand sets the name and line itself.
void Merge(TreeNode& to, TreeNode from) {
    Merge(to.fields, from.fields);
    for (TreePart& part : from.parts) {
        const auto match = std::find_if(to.parts.begin(), to.parts.end(),
                                        [&](const TreePart& other) { return other.type == part.type; });
        if (match == to.parts.end())
            to.parts.push_back(std::move(part));
        else
            Merge(match->fields, part.fields);
    }
    for (TreeNode& child : from.children) {
        if (TreeNode* match = to.Child(child.name))
            Merge(*match, std::move(child));
        else
            to.children.push_back(std::move(child));
    }
}

TreeNode Expand(TreeNode node, const TemplateFinder& findTemplate, int depth) {
    // The depth counts levels of children and includes together. Without the limit, a template
    // that includes itself would recurse forever.
    if (depth > 50) throw SourceError(node.include, "includes itself");
    for (TreeNode& child : node.children) child = Expand(std::move(child), findTemplate, depth + 1);
    if (node.include.empty()) return node;
    const std::string text = findTemplate(node.include);
    std::vector<TreeNode> includedRoots = text.empty() ? std::vector<TreeNode>{} : ReadTree(node.include, text);
    // Without a template the node keeps its `include`, so WriteTree still writes the reference.
    if (includedRoots.empty()) return node;
    // Uses only the template's first object. It is expanded before the merge, so the values of the
    // including object win over those from all nested templates.
    TreeNode result = Expand(std::move(includedRoots[0]), findTemplate, depth + 1);
    result.name = node.name;
    result.line = node.line;
    node.include.clear();
    Merge(result, std::move(node));
    return result;
}

}  // namespace Content
