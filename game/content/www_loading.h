// The waiting and running requests of a request manager.
#pragma once
#include <memory>
#include <string_view>
#include <vector>

#include "game/content/www_object.h"

class WWWLoading {
public:
    int MaxLoadingCount = 1;  // limit for running requests

    void AddWWWObject(std::shared_ptr<WWWObject> job);  // queues it after requests of the same priority
    void AddWWWObjectFirstPriority(std::shared_ptr<WWWObject> job);
    std::shared_ptr<WWWObject> NextWWWObject();  // moves a waiting request to the running ones; null if none can start
    void DeleteWWWObject(const std::shared_ptr<WWWObject>& job);
    void StopWWW(std::string_view privateKey);  // removes one running and one waiting request with this key
    void ClearWWWObject();
    float GetProgressWithPath(std::string_view url) const;
    bool IsFullLoading() const { return int(m_vLoadingList.size()) >= MaxLoadingCount; }
    bool IsLoading() const { return !m_vLoadingList.empty(); }
    int TotalLoadingCount() const { return m_totalLoadingCount; }  // number of requests ever started
    int IdleCount() const { return int(m_vIdleList.size()); }

private:
    int m_totalLoadingCount = 0;
    std::vector<std::shared_ptr<WWWObject>> m_vLoadingList, m_vIdleList;
};
