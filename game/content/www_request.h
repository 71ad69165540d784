// Collects the form fields and headers of the next POST request.
#pragma once
#include <cstdint>
#include <string>

#include "game/content/www_object.h"

class WWWRequest {
public:
    void AddPostData(const std::string& name, const std::string& stringValue);  // the value must already be URL-encoded
    void AddPostData(const std::string& name, int32_t intValue) { AddPostData(name, std::to_string(intValue)); }
    void AddHeaderData(const std::string& headerKey, const std::string& headerValue);  // throws if the header exists
    Bytes PostData() const { return {m_postData.begin(), m_postData.end()}; }
    const WWWHeaders& Headers() const { return m_headers; }
    void ClearPostData() { m_postData.clear(); }
    void ClearHeaders() { m_headers.clear(); }
    std::string GetStringHeaders() const;  // one header per line

private:
    std::string m_postData;
    WWWHeaders m_headers;
};
