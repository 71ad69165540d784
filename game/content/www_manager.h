// Sends web requests, one at a time and by priority, and delivers one finished request per frame. LoadTitleWWWAsync
// uses a second queue. Callbacks must copy what they need, because the response is released after the call.
//
//     WWWManager::Instance().LoadWWWAsync({.wwwPath = address, .onCallback = {this, &Shop::OnIcon}});
#pragma once
#include <deque>
#include <string>
#include <string_view>

#include "core/flag.h"
#include "game/content/www_cache.h"
#include "game/content/www_loading.h"
#include "game/content/www_memory.h"
#include "game/content/www_request.h"
#include "world/component.h"

class IgnoreTimeScaleTimer;

struct WWWOptions {
    std::string wwwPath;
    std::string privateKey{};  // identifies the request and its cached response; empty: the address's last part
    bool isSaveFile = false;   // caches the response on disk
    bool isMemory = false;
    bool isRequest = false;  // posts the form in `WWWRequest`
    int32_t priority = 0;
    CallbackLoadComplete onCallback{};
    bool bTimeOut = false;  // LoadTitleWWWAsync gives up after _cfTimeOutMaxTime
    Callback<float> onCallbackProgress{};
    std::size_t maxBytes = HttpRequest().maxBytes;
};

class WWWManager : public Component {
public:
    static constexpr float _cfTimeOutMaxTime = 30;  // seconds; see WWWOptions::bTimeOut
    float timeout_time = 10;                        // seconds until IsTimeOut returns true

    static WWWManager& Instance();
    static Ref<WWWManager> Instance_noneCreate() { return m_instance; }

    void LoadWWWAsync(WWWOptions options);
    void LoadWWWAsync(const std::string& wwwPath, CallbackLoadComplete onCallback,
                      Callback<float> onCallbackProgress = {});
    void LoadTitleWWWAsync(WWWOptions options);  // ignores cached responses
    using IsPost = Flag<struct IsPostTag>;
    using MayGiveUp = Flag<struct MayGiveUpTag>;
    void LoadTitleWWWAsync(const std::string& wwwPath, IsPost isRequest, CallbackLoadComplete onCallback,
                           MayGiveUp bTimeOut);
    void StopWWW(std::string_view privateKey);  // drops a LoadWWWAsync request's callbacks; its transfer continues
    void StopAllLoadWWW();

    float GetProgressWithPath(std::string_view url) const { return m_wwwLoading.GetProgressWithPath(url); }
    bool IsWWWLoading() const { return m_wwwLoading.IsLoading(); }
    bool IsTimeOut() const;  // true if the running transfer has taken longer than timeout_time; doesn't stop it
    void SetBaseWebPath(const std::string& basePath) { m_baseWebPath = basePath; }  // prefix of relative addresses
    const std::string& GetBaseWebPath() const { return m_baseWebPath; }
    class WWWRequest& WWWRequest() {
        return m_wwwRequest;
    }

    static std::string MakePrivateKey(std::string_view wwwPath);
    static bool IsProtocolPath(std::string_view wwwPath);
    static bool IsSuccessWWWObject(const WWWObject* wwwObject);

    // -- caches
    bool IsExistCacheFile(std::string_view privateKey) { return m_wwwCache.IsExistFile(privateKey); }
    bool IsExistMemory(std::string_view privateKey) const { return m_wwwMemory.IsExistPrivateKey(privateKey); }
    std::shared_ptr<WWWObject> GetWWWObject(std::string_view privateKey) const;
    std::shared_ptr<WWW> LoadMemoryObject(std::string_view privateKey) const;
    bool DeleteWWWObject(std::string_view privateKey) { return m_wwwMemory.DeleteWWWObject(privateKey); }
    bool DeleteWWW(std::string_view privateKey) { return DeleteWWWObject(privateKey); }
    void ClearWWW() { m_wwwMemory.ClearWWW(); }

protected:
    void OnWake() override;
    void OnFrame() override;

private:
    using Job = std::shared_ptr<WWWObject>;  // one request
    Job MakeJob(WWWOptions options);
    void StartRequest(WWWObject& job, const std::string& address);
    std::string WebAddress(const WWWObject& job) const;
    Routine RunRequest(Job job);
    Routine RunTitleRequest(Job job);
    void Save(const WWWObject& job);
    void Finish(WWWLoading& queue, std::deque<Job>& finishedJobs, const Job& job);
    void DeliverNext(std::deque<Job>& finishedJobs);
    void UpdateTransferTimer();
    void OnPause(bool isPaused);

    inline static Ref<WWWManager> m_instance;
    WWWMemory m_wwwMemory;
    WWWCache m_wwwCache;
    WWWLoading m_wwwLoading, m_wwwTitleLoading;
    class WWWRequest m_wwwRequest;
    std::deque<Job> m_qTitleCallback, m_qCallback;
    std::string m_baseWebPath;
    int m_lastTotalLoadinCount = 0;
    Ref<IgnoreTimeScaleTimer> m_ignoreTimeScaleTimer;
};
