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

WWWManager::Record WWWManager::MakeRecord(WWWOptions options) {
    Record record = std::make_shared<WWWObject>();
    record->wwwPath = std::move(options.wwwPath);
    record->privateKey = options.privateKey.empty() ? MakePrivateKey(record->wwwPath) : std::move(options.privateKey);
    record->isSaveFile = options.isSaveFile;
    record->isMemory = options.isMemory;
    record->isRequest = options.isRequest;
    record->priority = options.priority;
    record->onCallback = std::move(options.onCallback);
    record->isTimeCheck = options.bTimeOut;
    record->progressCallBack = std::move(options.onCallbackProgress);
    record->limitBytes = options.limitBytes;
    if (record->isRequest) {
        record->postData = m_wwwRequest.PostData();
        record->headers = m_wwwRequest.Headers();
        m_wwwRequest = {};
    }
    return record;
}

void WWWManager::LoadWWWAsync(WWWOptions options) {
    Record record = MakeRecord(std::move(options));
    if (record->isMemory && IsExistMemory(record->privateKey))
        m_wwwLoading.AddWWWObjectFirstPriority(std::move(record));
    else
        m_wwwLoading.AddWWWObject(std::move(record));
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
    // The request may have finished, but not been delivered yet.
    std::erase_if(m_qCallback, [&](const Record& record) { return record->privateKey == privateKey; });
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
    if (Record next = m_wwwTitleLoading.NextWWWObject()) Start(TitleTransfer(std::move(next)));
    DeliverNext(m_qCallback);
    if (Record next = m_wwwLoading.NextWWWObject()) Start(Transfer(std::move(next)));
    UpdateTimeOut();
}

std::string WWWManager::WebAddress(const WWWObject& record) const {
    return IsProtocolPath(record.wwwPath) ? record.wwwPath : m_baseWebPath + record.wwwPath;
}

void WWWManager::Open(WWWObject& record, const std::string& address) {
    HttpRequest request{.address = address, .limitBytes = record.limitBytes};
    if (record.isRequest) {
        request.body = record.postData;
        request.headers.assign(record.headers.begin(), record.headers.end());
    }
    record.www = std::make_shared<WWW>(std::move(request));
}

Routine WWWManager::Transfer(Record record) {
    if (const Record cached = GetWWWObject(record->privateKey)) {
        record->www = cached->www;
    } else {
        Open(*record, m_wwwCache.IsExistFile(record->privateKey) ? m_wwwCache.MakeStringCacheWWWPath(record->privateKey)
                                                                 : WebAddress(*record));
        const std::shared_ptr<WWW> www = record->www;  // the progress callback may stop all requests
        while (!www->isDone()) {
            record->progressCallBack(www->progress());
            co_await NextFrame();
        }
        std::exchange(record->progressCallBack, {})(1);
        if (Routine::IsStopping()) co_return;
        Save(*record);
    }
    Finish(m_wwwLoading, m_qCallback, record);
}

void WWWManager::Save(const WWWObject& record) {
    if (!record.isSaveFile || !IsSuccessWWWObject(&record) || record.www->bytes().empty()) return;
    if (!m_wwwCache.IsExistFile(record.privateKey)) m_wwwCache.SaveCache(record.privateKey, record.www->bytes());
}

Routine WWWManager::TitleTransfer(Record record) {
    Open(*record, WebAddress(*record));
    const double start = TimeHelper::realtimeSinceStartup();
    while (record->www && !record->www->isDone()) {
        if (record->isTimeCheck && TimeHelper::realtimeSinceStartup() - start >= _cfTimeOutMaxTime) {
            record->isTimeOut = true;
            record->www.reset();
        } else {
            co_await NextFrame();
        }
    }
    Finish(m_wwwTitleLoading, m_qTitleCallback, record);
}

void WWWManager::Finish(WWWLoading& queue, std::deque<Record>& finished, const Record& record) {
    queue.DeleteWWWObject(record);
    if (!record->isStop && record->onCallback) finished.push_back(record);
}

void WWWManager::DeliverNext(std::deque<Record>& finished) {
    if (finished.empty()) return;
    const Record record = std::move(finished.front());
    finished.pop_front();
    record->onCallback(*record);
    const bool isTimed = &finished == &m_qTitleCallback && record->isTimeCheck;
    if (record->isMemory && !isTimed) {
        if (IsSuccessWWWObject(record.get())) m_wwwMemory.AddWWWObject(record);
    } else {
        record->www.reset();
    }
}

// -- duration of the running transfer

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
    const std::string_view name = wwwPath.substr(wwwPath.rfind('/') + 1);  // without a slash, the whole text
    return std::string(name.empty() ? wwwPath : name);                     // a folder's address ends with a slash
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
    const auto cached = GetWWWObject(privateKey);
    return cached ? cached->www : nullptr;
}
