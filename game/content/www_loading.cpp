#include "game/content/www_loading.h"

#include <algorithm>
#include <limits>

void WWWLoading::AddWWWObject(std::shared_ptr<WWWObject> one) {
    const auto next = std::ranges::find_if(m_vIdleList, [&](const auto& o) { return o->priority < one->priority; });
    m_vIdleList.insert(next, std::move(one));
}

void WWWLoading::AddWWWObjectFirstPriority(std::shared_ptr<WWWObject> one) {
    one->priority = std::numeric_limits<int32_t>::max();
    m_vIdleList.insert(m_vIdleList.begin(), std::move(one));
}

std::shared_ptr<WWWObject> WWWLoading::NextWWWObject() {
    if (IsFullLoading() || m_vIdleList.empty()) return nullptr;
    std::shared_ptr<WWWObject> next = m_vIdleList.front();
    m_vIdleList.erase(m_vIdleList.begin());
    m_vLoadingList.push_back(next);
    ++m_totalLoadingCount;
    return next;
}

void WWWLoading::DeleteWWWObject(const std::shared_ptr<WWWObject>& one) { std::erase(m_vLoadingList, one); }

void WWWLoading::StopWWW(std::string_view privateKey) {
    const auto isIt = [&](const auto& one) { return one->privateKey == privateKey; };
    if (const auto running = std::ranges::find_if(m_vLoadingList, isIt); running != m_vLoadingList.end()) {
        (*running)->onCallback = {};
        (*running)->isStop = true;
        m_vLoadingList.erase(running);
    }
    if (const auto waiting = std::ranges::find_if(m_vIdleList, isIt); waiting != m_vIdleList.end())
        m_vIdleList.erase(waiting);
}

void WWWLoading::ClearWWWObject() {
    for (const auto* list : {&m_vLoadingList, &m_vIdleList})
        for (const auto& one : *list) one->www.reset();
    m_vLoadingList.clear();
    m_vIdleList.clear();
}

float WWWLoading::GetProgressWithPath(std::string_view url) const {
    float progress = 1;
    for (const auto& one : m_vLoadingList)
        if (one->www && one->www->url == url) progress = one->www->progress();
    return progress;
}
