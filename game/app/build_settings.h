// What the game cannot do without in the settings of its build.
#pragma once

// Throws DataError with the name of the first value that is missing or ill-formed, such as "net.checkKey". Found out
// later, it would only look like a server that does not answer, or like damaged tables.
void CheckBuildSettings();
