// Templates as text: objects, components and unparsed field values, independent of the components' classes.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "core/maths.h"
#include "tools/builder/problem.h"

namespace Content {

struct TreeField {
    std::string name, value;  // unparsed
};
struct TreePart {
    std::string type;
    std::vector<TreeField> fields;
    int line = 0;
};
struct TreeNode {
    std::string name, include;  // `include`: name of the template from which the object is copied
    std::vector<TreeField> fields;
    std::vector<TreePart> parts;
    std::vector<TreeNode> children;
    int line = 0;

    const std::string* Field(std::string_view field) const;
    std::string TakeField(std::string_view field);  // removes the field and returns its value, or empty
    Matrix4 Placement() const;                      // relative to the parent
    const TreePart* Part(std::string_view type) const;
    TreeNode* Child(std::string_view child);  // `child`: a direct child's name, or a path that may skip levels
    TreeNode* FindNearest(std::string_view wantedName);  // searches all levels below
};

// Throws SourceError. Fields before the first object, as in clips, go to `head`.
std::vector<TreeNode> ReadTree(const Path& file, std::string_view text, std::vector<TreeField>* head = nullptr);
std::string WriteTree(const TreeNode& node, int depth = 0);
std::string Quote(std::string_view name);  // quoted if the notation requires it

// Merges `from` into `to`: fields of the same name are replaced, matching components and objects are merged, and others
// are added.
void Merge(TreeNode& to, TreeNode from);

// Returns a template's text by its name, or empty.
using TemplateFinder = std::function<std::string(const std::string& name)>;
// Replaces includes by copies of their templates, and merges the objects' own components and children into them.
TreeNode Expand(TreeNode node, const TemplateFinder& findTemplate, int depth = 0);

}  // namespace Content
