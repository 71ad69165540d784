// Templates and scenes: text files that hold trees of objects with their components and values.
#pragma once
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/asset.h"
#include "world/finding.h"
#include "world/object.h"

struct AssignedField {  // a field whose references the file sets, so that they aren't bound by name
    Ref<Component> part;
    std::string path;
};
class TemplateBase : public Asset {  // the common base of templates and scenes
public:
    ~TemplateBase() override;
    std::vector<Ref<Object>> roots;  // not part of a running scene
    std::vector<Finding> findings;   // errors in the file, logged when it was read
    std::vector<AssignedField> assignedFields;
    std::vector<std::pair<Ref<Component>, int>> componentLines;  // components and their line numbers
};
class Template : public TemplateBase {  // one object and all below it, to be copied
public:
    Ref<Object> root;
};
class Scene : public TemplateBase {};  // any number of objects at the top

Ref<Object> FindTemplate(std::string_view name);  // the root of a built-in template, or null
std::unique_ptr<Template> ReadTemplate(std::string name, std::string_view text);
std::unique_ptr<Scene> ReadScene(std::string name, std::string_view text);
// Returns errors in the file, and unbound references to objects or components, except fields set to "none".
std::vector<Finding> CheckTemplate(std::string_view name);
std::vector<Finding> CheckTemplate(const TemplateBase& templateOrScene);

std::string TreeText(const Object& root);  // one line per object: its name, whether it is active, its components
