// A web request of the request manager, with its response.
#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <string>

#include "core/event.h"
#include "io/http.h"

class Texture;
class WWWObject;
using CallbackLoadComplete = Callback<const WWWObject&>;
using WWWHeaders = std::map<std::string, std::string>;

// One transfer with its response. Requests and the memory cache may share it.
class WWW {
public:
    explicit WWW(HttpRequest request) : url(request.address), m_answer(Http::Start(std::move(request))) {}
    const std::string url;  // the requested address
    bool isDone() const { return m_answer.Done(); }
    float progress() const { return m_answer.Progress(); }
    std::string error() const { return isDone() ? m_answer.Result().error : ""; }  // empty on success
    const Bytes& bytes() const;                                                    // empty until done
    Ref<Texture> texture() const;                                                  // null if it is no picture

private:
    Pending<HttpResponse> m_answer;
};

class WWWObject {
public:
    std::shared_ptr<WWW> www;  // null before the transfer, after a time-out, and after the callback unless cached
    std::string wwwPath;       // the caller's address, unchanged
    std::string privateKey;
    CallbackLoadComplete onCallback;
    bool isSaveFile = false, isMemory = false, isRequest = false;
    bool isTimeOut = false;    // the time limit has ended the request
    bool isTimeCheck = false;  // the request has a time limit; see WWWOptions::bTimeOut
    Bytes postData;
    WWWHeaders headers;
    Callback<float> progressCallBack;
    int32_t priority = 0;
    bool isStop = false;  // stopped: `onCallback` won't be called
    std::size_t maxBytes = 0;

    Ref<class Texture> Texture() const { return www ? www->texture() : Ref<class Texture>(); }
};
