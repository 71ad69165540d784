#include "world/template.h"
Template::~Template() = default;
Scene::~Scene() = default;
