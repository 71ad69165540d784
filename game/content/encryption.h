// Packed and encrypted packages.
#pragma once
#include <map>
#include <optional>
#include <string>

#include "core/bytes.h"
#include "io/files.h"

class Encryption {
public:
    using Entries = std::map<std::string, Bytes>;  // by name, without extension

    // What a plain archive holds first; none when it holds nothing, or is no archive.
    static std::optional<Bytes> UnzipDataOneFile(const Bytes& data);

    // These read all of an archive that is encrypted with AES; in front of it stand the salt and the start vector.
    // None, or false, when anything is wrong.
    static std::optional<Entries> ProcessDecryption(const Bytes& source, const std::string& password);
    static std::optional<Entries> ProcessDecryption(const Path& source, const std::string& password);
    static bool ProcessDecryptionToFile(const Path& source, const std::string& password);  // beside the source

private:
    static constexpr int IV_SIZE = 16, KEY_SIZE = 16, ROUNDS = 1000;
    static Bytes DecryptData(const Bytes& source, const std::string& password);
};
