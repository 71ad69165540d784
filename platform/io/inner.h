// What this folder's sources know of each other.
#pragma once
#include <string>
#include <string_view>

#include "io/files.h"

Path ContentFolder();                                                      // known before any setting is
std::string SettingText(std::string_view section, std::string_view name);  // any thread; empty when missing
void ForgetPreferences();                                                  // they are read anew from the current folder
Path CopyOf(const Path& file);                                             // the second file of Files::ReplaceTwice
