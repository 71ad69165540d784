#include "game/content/www_manager.h"

#include "core/flag.h"
#include "game/content/ignore_time_scale_timer.h"
#include "game/foundation/time_helper.h"
#include "world/world.h"

COMPONENT(WWWManager, Component)

WWWManager& WWWManager::Instance() {
    if (!m_instance) m_instance = World::Current().Find<WWWManager>(HIDDEN_TOO);
    if (!m_instance) Object::Create("_WWWManager")->Add<WWWManager>();  // OnWake sets m_instance
    return *m_instance;
}

void WWWManager::OnWake() {
    if (!m_instance) m_instance = this;
    m_ignoreTimeScaleTimer = Host()->Get<IgnoreTimeScaleTimer>();
    if (!m_ignoreTimeScaleTimer) m_ignoreTimeScaleTimer = Host()->Add<IgnoreTimeScaleTimer>();
    Host()->SurviveSceneChange();
    World::Current().OnPause.Add(this, &WWWManager::OnPause);
}

// -- queueing

WWWManager::Job WWWManager::MakeJob(WWWOptions options) {
    Job job = std::make_shared<WWWObject>();
    job->wwwPath = std::move(options.wwwPath);
    job->privateKey = options.privateKey.empty() ? MakePrivateKey(job->wwwPath) : std::move(options.privateKey);
    job->isSaveFile = options.isSaveFile;
    job->isMemory = options.isMemory;
    job->isRequest = options.isRequest;
    job->priority = options.priority;
    job->onCallback = std::move(options.onCallback);
    job->isTimeCheck = options.bTimeOut;
    job->progressCallBack = std::move(options.onCallbackProgress);
    job->maxBytes = options.maxBytes;
    if (job->isRequest) {
        job->postData = m_wwwRequest.PostData();
        job->headers = m_wwwRequest.Headers();
        m_wwwRequest = {};
    }
    return job;
}

void WWWManager::LoadWWWAsync(WWWOptions options) {
    Job job = MakeJob(std::move(options));
    if (job->isMemory && IsExistMemory(job->privateKey))
        m_wwwLoading.AddWWWObjectFirstPriority(std::move(job));
    else
        m_wwwLoading.AddWWWObject(std::move(job));
}

void WWWManager::LoadWWWAsync(const std::string& wwwPath, CallbackLoadComplete onCallback,
                              Callback<float> onCallbackProgress) {
    LoadWWWAsync(
        {.wwwPath = wwwPath, .onCallback = std::move(onCallback), .onCallbackProgress = std::move(onCallbackProgress)});
}

void WWWManager::LoadTitleWWWAsync(WWWOptions options) { m_wwwTitleLoading.AddWWWObject(MakeJob(std::move(options))); }

void WWWManager::LoadTitleWWWAsync(const std::string& wwwPath, IsPost isRequest, CallbackLoadComplete onCallback,
                                   MayGiveUp bTimeOut) {
    LoadTitleWWWAsync(
        {.wwwPath = wwwPath, .isRequest = isRequest, .onCallback = std::move(onCallback), .bTimeOut = bTimeOut});
}

void WWWManager::StopWWW(std::string_view privateKey) {
    m_wwwLoading.StopWWW(privateKey);
    // The request may have finished, but not been delivered yet.
    std::erase_if(m_qCallback, [&](const Job& job) { return job->privateKey == privateKey; });
}

void WWWManager::StopAllLoadWWW() {
    StopAll();
    m_wwwLoading.ClearWWWObject();
    m_wwwTitleLoading.ClearWWWObject();
    m_qCallback.clear();
    m_qTitleCallback.clear();
}

// -- starting and finishing requests

void WWWManager::OnFrame() {
    DeliverNext(m_qTitleCallback);
    if (Job job = m_wwwTitleLoading.NextWWWObject()) Start(RunTitleRequest(std::move(job)));
    DeliverNext(m_qCallback);
    if (Job job = m_wwwLoading.NextWWWObject()) Start(RunRequest(std::move(job)));
    UpdateTransferTimer();
}

std::string WWWManager::WebAddress(const WWWObject& job) const {
    return IsProtocolPath(job.wwwPath) ? job.wwwPath : m_baseWebPath + job.wwwPath;
}

void WWWManager::StartRequest(WWWObject& job, const std::string& address) {
    HttpRequest request{.address = address, .maxBytes = job.maxBytes};
    if (job.isRequest) {
        request.body = job.postData;
        request.headers.assign(job.headers.begin(), job.headers.end());
    }
    job.www = std::make_shared<WWW>(std::move(request));
}

Routine WWWManager::RunRequest(Job job) {
    if (const Job cachedJob = GetWWWObject(job->privateKey)) {
        job->www = cachedJob->www;
    } else {
        StartRequest(*job, m_wwwCache.IsExistFile(job->privateKey) ? m_wwwCache.MakeStringCacheWWWPath(job->privateKey)
                                                                   : WebAddress(*job));
        const std::shared_ptr<WWW> www = job->www;  // StopAllLoadWWW in the progress callback resets job->www
        while (!www->isDone()) {
            job->progressCallBack(www->progress());
            co_await NextFrame();
        }
        std::exchange(job->progressCallBack, {})(1);
        if (Routine::IsStopping()) co_return;
    }
    Save(*job);
    Finish(m_wwwLoading, m_qCallback, job);
}

void WWWManager::Save(const WWWObject& job) {
    if (!job.isSaveFile || !IsSuccessWWWObject(&job) || job.www->bytes().empty()) return;
    if (!m_wwwCache.IsExistFile(job.privateKey)) m_wwwCache.SaveCache(job.privateKey, job.www->bytes());
}

Routine WWWManager::RunTitleRequest(Job job) {
    StartRequest(*job, WebAddress(*job));
    const double start = TimeHelper::realtimeSinceStartup();
    while (job->www && !job->www->isDone()) {
        if (job->isTimeCheck && TimeHelper::realtimeSinceStartup() - start >= _cfTimeOutMaxTime) {
            job->isTimeOut = true;
            job->www.reset();
        } else {
            co_await NextFrame();
        }
    }
    Finish(m_wwwTitleLoading, m_qTitleCallback, job);
}

void WWWManager::Finish(WWWLoading& queue, std::deque<Job>& finishedJobs, const Job& job) {
    queue.DeleteWWWObject(job);
    if (!job->isStop && job->onCallback) finishedJobs.push_back(job);
}

void WWWManager::DeliverNext(std::deque<Job>& finishedJobs) {
    if (finishedJobs.empty()) return;
    const Job job = std::move(finishedJobs.front());
    finishedJobs.pop_front();
    job->onCallback(*job);
    const bool isTimeLimited = &finishedJobs == &m_qTitleCallback && job->isTimeCheck;
    if (job->isMemory && !isTimeLimited) {
        if (IsSuccessWWWObject(job.get())) m_wwwMemory.AddWWWObject(job);
    } else {
        job->www.reset();
    }
}

// -- duration of the running transfer

void WWWManager::UpdateTransferTimer() {
    if (m_wwwLoading.TotalLoadingCount() > m_lastTotalLoadinCount)
        m_ignoreTimeScaleTimer->Play();
    else if (!m_wwwLoading.IsLoading())
        m_ignoreTimeScaleTimer->Stop();
    m_lastTotalLoadinCount = m_wwwLoading.TotalLoadingCount();
}

void WWWManager::OnPause(bool isPaused) {
    if (!m_ignoreTimeScaleTimer->IsPlaying()) return;
    if (isPaused)
        m_ignoreTimeScaleTimer->Pause();
    else
        m_ignoreTimeScaleTimer->Resume();
}

bool WWWManager::IsTimeOut() const { return m_wwwLoading.IsLoading() && m_ignoreTimeScaleTimer->time() > timeout_time; }

// -- keys and addresses

std::string WWWManager::MakePrivateKey(std::string_view wwwPath) {
    const std::string_view name = wwwPath.substr(wwwPath.rfind('/') + 1);  // without a slash, the whole text
    return std::string(name.empty() ? wwwPath : name);                     // `name` is empty after a final slash
}

bool WWWManager::IsProtocolPath(std::string_view wwwPath) {
    for (const std::string_view protocol : {"http://", "https://", "file://"})
        if (wwwPath.find(protocol) != wwwPath.npos) return true;
    return false;
}

bool WWWManager::IsSuccessWWWObject(const WWWObject* wwwObject) {
    return wwwObject && wwwObject->www && wwwObject->www->isDone() && wwwObject->www->error().empty();
}

std::shared_ptr<WWWObject> WWWManager::GetWWWObject(std::string_view privateKey) const {
    return m_wwwMemory.GetWWWObjectWithPrivateKey(privateKey);
}

std::shared_ptr<WWW> WWWManager::LoadMemoryObject(std::string_view privateKey) const {
    const auto cachedJob = GetWWWObject(privateKey);
    return cachedJob ? cachedJob->www : nullptr;
}
