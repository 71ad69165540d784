#include "game/content/www_memory.h"

#include "core/text.h"

bool WWWMemory::IsExistPrivateKey(std::string_view privateKey) const {
    return !privateKey.empty() && m_dict.contains(Lower(privateKey));
}

bool WWWMemory::AddWWWObject(const std::shared_ptr<WWWObject>& wwwObject) {
    return m_dict.try_emplace(Lower(wwwObject->privateKey), wwwObject).second;
}

std::shared_ptr<WWWObject> WWWMemory::GetWWWObjectWithPrivateKey(std::string_view privateKey) const {
    const auto found = m_dict.find(Lower(privateKey));
    return found == m_dict.end() ? nullptr : found->second;
}

bool WWWMemory::DeleteWWWObject(std::string_view privateKey) {
    const auto found = m_dict.find(Lower(privateKey));
    if (found == m_dict.end()) return false;
    WWWObject& cachedObject = *found->second;
    if (cachedObject.www && !cachedObject.www->isDone()) return false;
    cachedObject.www.reset();
    m_dict.erase(found);
    return true;
}

void WWWMemory::ClearWWW() {
    std::erase_if(m_dict, [](const auto& entry) {
        WWWObject& cachedObject = *entry.second;
        if (cachedObject.www && !cachedObject.www->isDone()) return false;
        cachedObject.www.reset();
        return true;
    });
}
