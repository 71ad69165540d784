// The queue of a request manager: who waits, in which order, and who is on the way.
#pragma once
#include <memory>
#include <string_view>
#include <vector>

#include "game/content/www_object.h"

class WWWLoading {
public:
    int MaxLoadingCount = 1;  // on the way at once

    void AddWWWObject(std::shared_ptr<WWWObject> one);  // behind all of its priority
    void AddWWWObjectFirstPriority(std::shared_ptr<WWWObject> one);
    std::shared_ptr<WWWObject> NextWWWObject();  // is on the way from now on; null while nobody may start
    void DeleteWWWObject(const std::shared_ptr<WWWObject>& one);
    void StopWWW(std::string_view privateKey);  // one on the way, and one that waits
    void ClearWWWObject();
    float GetProgressWithPath(std::string_view url) const;
    bool IsFullLoading() const { return int(m_vLoadingList.size()) >= MaxLoadingCount; }
    bool IsLoading() const { return !m_vLoadingList.empty(); }
    int TotalLoadingCount() const { return m_totalLoadingCount; }  // ever started
    int IdleCount() const { return int(m_vIdleList.size()); }

private:
    int m_totalLoadingCount = 0;
    std::vector<std::shared_ptr<WWWObject>> m_vLoadingList, m_vIdleList;
};
