// Caches finished requests with their responses. Keys ignore letter case.
#pragma once
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "game/content/www_object.h"

class WWWMemory {
public:
    bool IsExistPrivateKey(std::string_view privateKey) const;
    bool AddWWWObject(const std::shared_ptr<WWWObject>& wwwObject);  // false if the key exists
    std::shared_ptr<WWWObject> GetWWWObjectWithPrivateKey(std::string_view privateKey) const;
    bool DeleteWWWObject(std::string_view privateKey);  // false if missing or running
    void ClearWWW();                                    // keeps running requests

private:
    std::map<std::string, std::shared_ptr<WWWObject>> m_dict;
};
