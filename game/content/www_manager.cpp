#include "game/content/www_manager.h"

#include "core/flag.h"
#include "game/content/ignore_time_scale_timer.h"
#include "game/foundation/time_helper.h"
#include "world/world.h"

COMPONENT(WWWManager, Component)

WWWManager& WWWManager::Instance() {
    if (!m_instance) m_instance = World::Current().Find<WWWManager>(HIDDEN_TOO);
    if (!m_instance) Object::Create("_WWWManager")->Add<WWWManager>();  // becomes it when it wakes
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

WWWManager::Record WWWManager::MakeRecord(WWWOptions options) {
    Record one = std::make_shared<WWWObject>();
    one->wwwPath = std::move(options.wwwPath);
    one->privateKey = options.privateKey.empty() ? MakePrivateKey(one->wwwPath) : std::move(options.privateKey);
    one->isSaveFile = options.isSaveFile;
    one->isMemory = options.isMemory;
    one->isRequest = options.isRequest;
    one->priority = options.priority;
    one->onCallback = std::move(options.onCallback);
    one->isTimeCheck = options.bTimeOut;
    one->progressCallBack = std::move(options.onCallbackProgress);
    one->limitBytes = options.limitBytes;
    if (one->isRequest) {
        one->postData = m_wwwRequest.PostData();
        one->headers = m_wwwRequest.Headers();
        m_wwwRequest = {};
    }
    return one;
}

void WWWManager::LoadWWWAsync(WWWOptions options) {
    Record one = MakeRecord(std::move(options));
    if (one->isMemory && IsExistMemory(one->privateKey))
        m_wwwLoading.AddWWWObjectFirstPriority(std::move(one));
    else
        m_wwwLoading.AddWWWObject(std::move(one));
}

void WWWManager::LoadWWWAsync(const std::string& wwwPath, CallbackLoadComplete onCallback,
                              Callback<float> onCallbackProgress) {
    LoadWWWAsync(
        {.wwwPath = wwwPath, .onCallback = std::move(onCallback), .onCallbackProgress = std::move(onCallbackProgress)});
}

void WWWManager::LoadTitleWWWAsync(WWWOptions options) {
    m_wwwTitleLoading.AddWWWObject(MakeRecord(std::move(options)));
}

void WWWManager::LoadTitleWWWAsync(const std::string& wwwPath, IsPost isRequest, CallbackLoadComplete onCallback,
                                   MayGiveUp bTimeOut) {
    LoadTitleWWWAsync(
        {.wwwPath = wwwPath, .isRequest = isRequest, .onCallback = std::move(onCallback), .bTimeOut = bTimeOut});
}

void WWWManager::StopWWW(std::string_view privateKey) {
    m_wwwLoading.StopWWW(privateKey);
    // What has come may not be handed over yet.
    std::erase_if(m_qCallback, [&](const Record& one) { return one->privateKey == privateKey; });
}

void WWWManager::StopAllLoadWWW() {
    StopAll();
    m_wwwLoading.ClearWWWObject();
    m_wwwTitleLoading.ClearWWWObject();
    m_qCallback.clear();
    m_qTitleCallback.clear();
}

// -- each frame

void WWWManager::OnFrame() {
    DeliverNext(m_qTitleCallback);
    if (Record next = m_wwwTitleLoading.NextWWWObject()) Start(TitleTransfer(std::move(next)));
    DeliverNext(m_qCallback);
    if (Record next = m_wwwLoading.NextWWWObject()) Start(Transfer(std::move(next)));
    UpdateTimeOut();
}

std::string WWWManager::WebAddress(const WWWObject& one) const {
    return IsProtocolPath(one.wwwPath) ? one.wwwPath : m_baseWebPath + one.wwwPath;
}

void WWWManager::Open(WWWObject& one, const std::string& address) {
    HttpRequest request{.address = address, .limitBytes = one.limitBytes};
    if (one.isRequest) {
        request.body = one.postData;
        request.headers.assign(one.headers.begin(), one.headers.end());
    }
    one.www = std::make_shared<WWW>(std::move(request));
}

Routine WWWManager::Transfer(Record one) {
    if (const Record kept = GetWWWObject(one->privateKey)) {
        one->www = kept->www;
    } else {
        Open(*one, m_wwwCache.IsExistFile(one->privateKey) ? m_wwwCache.MakeStringCacheWWWPath(one->privateKey)
                                                           : WebAddress(*one));
        const std::shared_ptr<WWW> www = one->www;  // a listener may abandon everything
        while (!www->isDone()) {
            one->progressCallBack(www->progress());
            co_await NextFrame();
        }
        std::exchange(one->progressCallBack, {})(1);
        if (Routine::IsStopping()) co_return;
        Save(*one);
    }
    Finish(m_wwwLoading, m_qCallback, one);
}

void WWWManager::Save(const WWWObject& one) {
    if (!one.isSaveFile || !IsSuccessWWWObject(&one) || one.www->bytes().empty()) return;
    if (!m_wwwCache.IsExistFile(one.privateKey)) m_wwwCache.SaveCache(one.privateKey, one.www->bytes());
}

Routine WWWManager::TitleTransfer(Record one) {
    Open(*one, WebAddress(*one));
    const double start = TimeHelper::realtimeSinceStartup();
    while (one->www && !one->www->isDone()) {
        if (one->isTimeCheck && TimeHelper::realtimeSinceStartup() - start >= _cfTimeOutMaxTime) {
            one->isTimeOut = true;
            one->www.reset();
        } else {
            co_await NextFrame();
        }
    }
    Finish(m_wwwTitleLoading, m_qTitleCallback, one);
}

void WWWManager::Finish(WWWLoading& queue, std::deque<Record>& finished, const Record& one) {
    queue.DeleteWWWObject(one);
    if (!one->isStop && one->onCallback) finished.push_back(one);
}

void WWWManager::DeliverNext(std::deque<Record>& finished) {
    if (finished.empty()) return;
    const Record one = std::move(finished.front());
    finished.pop_front();
    one->onCallback(*one);
    const bool isTimed = &finished == &m_qTitleCallback && one->isTimeCheck;
    if (one->isMemory && !isTimed) {
        if (IsSuccessWWWObject(one.get())) m_wwwMemory.AddWWWObject(one);
    } else {
        one->www.reset();
    }
}

// -- how long the running transfer takes

void WWWManager::UpdateTimeOut() {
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
    const std::string_view name = wwwPath.substr(wwwPath.rfind('/') + 1);  // none: the whole text
    return std::string(name.empty() ? wwwPath : name);                     // a folder's page has no name of its own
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
    const auto kept = GetWWWObject(privateKey);
    return kept ? kept->www : nullptr;
}
