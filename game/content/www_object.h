// A request to the web, as the request manager keeps it and hands it over once it is finished.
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

// One transfer with its response. Records and the memory cache may share it: it ends with the last of them.
class WWW {
public:
    explicit WWW(HttpRequest request) : url(request.address), m_answer(Http::Start(std::move(request))) {}
    const std::string url;  // as asked for
    bool isDone() const { return m_answer.Done(); }
    float progress() const { return m_answer.Progress(); }
    std::string error() const { return isDone() ? m_answer.Result().error : ""; }  // empty on success
    const Bytes& bytes() const;                                                    // empty until it is done
    Ref<Texture> texture() const;                                                  // none when it is no picture

private:
    Pending<HttpAnswer> m_answer;
};

class WWWObject {
public:
    std::shared_ptr<WWW> www;  // empty before the transfer and after the callback, unless the memory cache keeps it
    std::string wwwPath;       // as the caller gave it
    std::string privateKey;
    CallbackLoadComplete onCallback;
    bool isSaveFile = false, isMemory = false, isRequest = false;
    bool isTimeOut = false, isTimeCheck = false;  // the title queue gave up; it may give up
    Bytes postData;
    WWWHeaders headers;
    Callback<float> progressCallBack;
    int32_t priority = 0;
    bool isStop = false;  // finishes unseen
    std::size_t limitBytes = 0;

    Ref<class Texture> Texture() const { return www ? www->texture() : Ref<class Texture>(); }
};
