// Checks the settings of the build that the game can't run without.
#pragma once

// Throws DataError with the name of the first value that is missing or ill-formed, such as "net.checkKey". Without this
// check, most faults would look like a server that doesn't answer, or like damaged tables.
void CheckBuildSettings();
