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

struct SetField {  // by a line of the file: binding by name leaves it alone
    Ref<Component> part;
    std::string path;
};
class TemplateBase : public Asset {  // what templates and scenes have in common
public:
    ~TemplateBase() override;
    std::vector<Ref<Object>> roots;  // outside every scene
    std::vector<Finding> findings;   // what is wrong; reported when it was read
    std::vector<SetField> set;
    std::vector<std::pair<Ref<Component>, int>> lines;  // where components stand
};
class Template : public TemplateBase {  // one object with all below it, to be copied
public:
    Ref<Object> root;
};
class Scene : public TemplateBase {};  // any number of objects at the top

Ref<Object> FindTemplate(std::string_view name);  // the root of a built-in template, or none
std::unique_ptr<Template> ReadTemplate(std::string name, std::string_view text);
std::unique_ptr<Scene> ReadScene(std::string name, std::string_view text);
// All that is wrong, and every reference to an object or component that is left unbound.
std::vector<Finding> CheckTemplate(std::string_view name);
std::vector<Finding> CheckTemplate(const TemplateBase& layout);

std::string TreeText(const Object& root);  // one line an object: its name, whether it is active, its components
