#include "game/content/www_loading.h"

#include <algorithm>
#include <limits>

void WWWLoading::AddWWWObject(std::shared_ptr<WWWObject> job) {
    const auto position = std::ranges::find_if(m_vIdleList, [&](const auto& o) { return o->priority < job->priority; });
    m_vIdleList.insert(position, std::move(job));
}

void WWWLoading::AddWWWObjectFirstPriority(std::shared_ptr<WWWObject> job) {
    job->priority = std::numeric_limits<int32_t>::max();
    m_vIdleList.insert(m_vIdleList.begin(), std::move(job));
}

std::shared_ptr<WWWObject> WWWLoading::NextWWWObject() {
    if (IsFullLoading() || m_vIdleList.empty()) return nullptr;
    std::shared_ptr<WWWObject> nextJob = m_vIdleList.front();
    m_vIdleList.erase(m_vIdleList.begin());
    m_vLoadingList.push_back(nextJob);
    ++m_totalLoadingCount;
    return nextJob;
}

void WWWLoading::DeleteWWWObject(const std::shared_ptr<WWWObject>& job) { std::erase(m_vLoadingList, job); }

void WWWLoading::StopWWW(std::string_view privateKey) {
    const auto hasKey = [&](const auto& job) { return job->privateKey == privateKey; };
    if (const auto runningJob = std::ranges::find_if(m_vLoadingList, hasKey); runningJob != m_vLoadingList.end()) {
        (*runningJob)->onCallback = {};
        (*runningJob)->progressCallBack = {};
        (*runningJob)->isStop = true;
        m_vLoadingList.erase(runningJob);
    }
    if (const auto waitingJob = std::ranges::find_if(m_vIdleList, hasKey); waitingJob != m_vIdleList.end())
        m_vIdleList.erase(waitingJob);
}

void WWWLoading::ClearWWWObject() {
    for (const auto* list : {&m_vLoadingList, &m_vIdleList})
        for (const auto& job : *list) job->www.reset();
    m_vLoadingList.clear();
    m_vIdleList.clear();
}

float WWWLoading::GetProgressWithPath(std::string_view url) const {
    float progress = 1;
    for (const auto& job : m_vLoadingList)
        if (job->www && job->www->url == url) progress = job->www->progress();
    return progress;
}
