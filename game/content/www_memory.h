// Finished requests with their responses, by key without regard to letter case.
#pragma once
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "game/content/www_object.h"

class WWWMemory {
public:
    bool IsExistPrivateKey(std::string_view privateKey) const;
    bool AddWWWObject(const std::shared_ptr<WWWObject>& wwwObject);  // false: the one that is there stays
    std::shared_ptr<WWWObject> GetWWWObjectWithPrivateKey(std::string_view privateKey) const;
    bool DeleteWWWObject(std::string_view privateKey);  // false: missing, or still on its way
    void ClearWWW();                                    // but for those still on their way

private:
    std::map<std::string, std::shared_ptr<WWWObject>> m_dict;
};
