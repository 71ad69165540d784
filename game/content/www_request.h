// The form that the next request posts, put together piece by piece.
#pragma once
#include <cstdint>
#include <string>

#include "game/content/www_object.h"

class WWWRequest {
public:
    void AddPostData(const std::string& name, const std::string& stringValue);  // as they are: callers escape
    void AddPostData(const std::string& name, int32_t intValue) { AddPostData(name, std::to_string(intValue)); }
    void AddHeaderData(const std::string& headerKey, const std::string& headerValue);  // throws for a second one
    Bytes PostData() const { return {m_postData.begin(), m_postData.end()}; }
    const WWWHeaders& Headers() const { return m_headers; }
    void ClearPostData() { m_postData.clear(); }
    void ClearHeaders() { m_headers.clear(); }
    std::string GetStringHeaders() const;  // a line each

private:
    std::string m_postData;
    WWWHeaders m_headers;
};
