#include "game/content/www_request.h"

#include <stdexcept>

void WWWRequest::AddPostData(const std::string& name, const std::string& stringValue) {
    if (!m_postData.empty()) m_postData += "&";
    m_postData += name + "=" + stringValue;
}

void WWWRequest::AddHeaderData(const std::string& headerKey, const std::string& headerValue) {
    if (!m_headers.try_emplace(headerKey, headerValue).second)
        throw std::invalid_argument("The request already has the header " + headerKey);
}

std::string WWWRequest::GetStringHeaders() const {
    std::string text;
    for (const auto& [key, value] : m_headers) text += key + ": " + value + "\n";
    return text;
}
