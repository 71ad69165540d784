// Opens web pages.
#pragma once
#include <string>

void OpenLink(const std::string& address);        // shows a notice if it can't be opened
std::string InsertLanguage(std::string address);  // replaces "{language}" with the game's, such as "german"
