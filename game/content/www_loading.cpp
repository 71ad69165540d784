#include "game/content/www_loading.h"

#include <algorithm>
#include <limits>

void WWWLoading::AddWWWObject(std::shared_ptr<WWWObject> record) {
    const auto next = std::ranges::find_if(m_vIdleList, [&](const auto& o) { return o->priority < record->priority; });
    m_vIdleList.insert(next, std::move(record));
}

void WWWLoading::AddWWWObjectFirstPriority(std::shared_ptr<WWWObject> record) {
    record->priority = std::numeric_limits<int32_t>::max();
    m_vIdleList.insert(m_vIdleList.begin(), std::move(record));
}

std::shared_ptr<WWWObject> WWWLoading::NextWWWObject() {
    if (IsFullLoading() || m_vIdleList.empty()) return nullptr;
    std::shared_ptr<WWWObject> next = m_vIdleList.front();
    m_vIdleList.erase(m_vIdleList.begin());
    m_vLoadingList.push_back(next);
    ++m_totalLoadingCount;
    return next;
}

void WWWLoading::DeleteWWWObject(const std::shared_ptr<WWWObject>& record) { std::erase(m_vLoadingList, record); }

void WWWLoading::StopWWW(std::string_view privateKey) {
    const auto hasKey = [&](const auto& record) { return record->privateKey == privateKey; };
    if (const auto running = std::ranges::find_if(m_vLoadingList, hasKey); running != m_vLoadingList.end()) {
        (*running)->onCallback = {};
        (*running)->isStop = true;
        m_vLoadingList.erase(running);
    }
    if (const auto waiting = std::ranges::find_if(m_vIdleList, hasKey); waiting != m_vIdleList.end())
        m_vIdleList.erase(waiting);
}

void WWWLoading::ClearWWWObject() {
    for (const auto* list : {&m_vLoadingList, &m_vIdleList})
        for (const auto& record : *list) record->www.reset();
    m_vLoadingList.clear();
    m_vIdleList.clear();
}

float WWWLoading::GetProgressWithPath(std::string_view url) const {
    float progress = 1;
    for (const auto& record : m_vLoadingList)
        if (record->www && record->www->url == url) progress = record->www->progress();
    return progress;
}
