// Templates as the builder sees them: objects, parts and the texts of their values, without the classes behind them.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "core/maths.h"
#include "tools/builder/problem.h"

namespace Content {

struct TreeField {
    std::string name, value;  // as written
};
struct TreePart {
    std::string type;
    std::vector<TreeField> fields;
    int line = 0;
};
struct TreeNode {
    std::string name, include;  // what stands in <> behind the name
    std::vector<TreeField> fields;
    std::vector<TreePart> parts;
    std::vector<TreeNode> children;
    int line = 0;

    const std::string* Field(std::string_view field) const;
    std::string Take(std::string_view field);  // removes it; empty when it was not there
    Matrix4 Placement() const;                 // below its parent
    const TreePart* Part(std::string_view type) const;
    TreeNode* Child(std::string_view child);     // of a path each name leads to the nearest object, as in the game
    TreeNode* Nearest(std::string_view wanted);  // below it
};

// Throws SourceError. Fields in front of all objects, as clips have them, go to `head`.
std::vector<TreeNode> ReadTree(const Path& file, std::string_view text, std::vector<TreeField>* head = nullptr);
std::string WriteTree(const TreeNode& node, int depth = 0);
std::string Quote(std::string_view name);  // as notation wants it

// Puts one tree over another: fields and parts of one name are replaced, the rest is added.
void Merge(TreeNode& to, TreeNode from);

// Finds the text of a template by its name, or gives an empty one.
using TemplateFinder = std::function<std::string(const std::string& name)>;
// Puts included templates in place, as loading does: same parts are changed, others added.
TreeNode Expand(TreeNode node, const TemplateFinder& find, int depth = 0);

}  // namespace Content
