// Functions shared by the sources of this folder.
#pragma once
#include <string>
#include <string_view>

#include "io/files.h"

Path ContentFolder();                                                      // works before the settings are read
std::string SettingText(std::string_view section, std::string_view name);  // any thread; empty when missing
void ForgetPreferences();                                                  // the next access reads them again
bool IsMissing(const Path& file);                                          // false if that can't be found out
Path BackupPathOf(const Path& file);                                       // the copy that ReplaceAndBackUp writes
