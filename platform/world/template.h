// Templates and scenes: text files that hold trees of objects with their components and values.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/asset.h"
#include "world/object.h"

struct Finding {
    bool isError = true;  // else a reference that nothing bound
    std::string file;
    int line = 0;
    std::string text;
    FIELDS(isError, file, line, text)
};

class Template : public Asset {  // one object with all below it, outside every scene: to be copied
public:
    ~Template() override;
    Ref<Object> root;
    std::vector<Finding> findings;
};
class Scene : public Asset {  // any number of objects at the top
public:
    ~Scene() override;
    std::vector<Ref<Object>> roots;
    std::vector<Finding> findings;
};

Ref<Object> FindTemplate(std::string_view name);  // the root of a built-in template, or none
std::unique_ptr<Template> ReadTemplate(std::string name, std::string_view text);
std::unique_ptr<Scene> ReadScene(std::string name, std::string_view text);
std::vector<Finding> CheckTemplate(std::string_view name);  // all that is wrong, and every reference left unbound
