// Reads compressed and encrypted packages.
#pragma once
#include <map>
#include <optional>
#include <string>

#include "core/bytes.h"
#include "io/files.h"

class Encryption {
public:
    using Entries = std::map<std::string, Bytes>;  // contents by file name without extension

    // Returns the first file of an unencrypted archive. Returns nullopt if there is none, or the data is no archive.
    static std::optional<Bytes> UnzipDataOneFile(const Bytes& data);

    // These read all files of an archive that is encrypted with AES, and preceded by the salt and the initialization
    // vector. They return nullopt or false on any error.
    static std::optional<Entries> ProcessDecryption(const Bytes& source, const std::string& password);
    static std::optional<Entries> ProcessDecryption(const Path& source, const std::string& password);
    static bool ProcessDecryptionToFile(const Path& source, const std::string& password);  // saves next to `source`

private:
    static constexpr int IV_SIZE = 16, KEY_SIZE = 16, KEY_DERIVATION_ROUNDS = 1000;
    static Bytes DecryptData(const Bytes& source, const std::string& password);
};
