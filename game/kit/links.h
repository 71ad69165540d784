// Opens web pages.
#pragma once
#include <string>

void OpenLink(const std::string& address);  // shows a notice if it can't be opened
