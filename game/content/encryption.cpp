/*
 * Unpacks archives, plain or encrypted, in memory or to files. The encrypted ones pass through
 * DecryptData, which derives the key from the password and the salt in the package. Errors in the
 * data are thrown as DataError and become nullopt or false in the public functions.
 */
#include "game/content/encryption.h"

#include "io/archive.h"
#include "io/cipher.h"

std::optional<Bytes> Encryption::UnzipDataOneFile(const Bytes& data) try {
    if (data.empty()) return {};
    const Archive archive = Archive::Open(data);
    return archive.Names().empty() ? std::nullopt : std::optional(archive.Read(0));
} catch (const DataError&) {
    return {};
}

Bytes Encryption::DecryptData(const Bytes& source, const std::string& password) {
    // Bytes 0 to 15 are the salt, 16 to 31 the initialization vector, and the rest is the
    // encrypted archive. Without this check, the views below could reach past the end.
    if (source.size() < 2 * IV_SIZE) throw DataError("The package is cut short");
    const ByteView sourceView = source;
    const Bytes key = DeriveKey(password, sourceView.first(IV_SIZE), KEY_DERIVATION_ROUNDS, KEY_SIZE);
    return Decrypt(Cipher::Aes, key, sourceView.subspan(IV_SIZE, IV_SIZE), sourceView.subspan(2 * IV_SIZE));
}

std::optional<Encryption::Entries> Encryption::ProcessDecryption(const Bytes& source, const std::string& password) try {
    const Archive archive = Archive::Open(DecryptData(source, password));
    Entries entries;
    for (size_t i = 0; i < archive.Names().size(); ++i) {
        const Path fileName = archive.Names()[i];
        // "tables/items.csv" is stored as "items". If two files share that name, the later one
        // replaces the earlier.
        entries[fileName.stem().string()] = archive.Read(i);
    }
    return entries;
} catch (const DataError&) {
    return {};
}

std::optional<Encryption::Entries> Encryption::ProcessDecryption(const Path& source, const std::string& password) {
    const std::optional<Bytes> data = Files::Read(source);
    return data ? ProcessDecryption(*data, password) : std::nullopt;
}

bool Encryption::ProcessDecryptionToFile(const Path& source, const std::string& password) try {
    const std::optional<Bytes> data = Files::Read(source);
    if (!data) return false;
    const Archive archive = Archive::Open(DecryptData(*data, password));
    for (const std::string& name : archive.Names())
        if (!Files::IsSafeName(name)) return false;  // checked first, so that a refused archive leaves no files
    // A failed write ends the loop, and files written before it stay in the folder.
    for (size_t i = 0; i < archive.Names().size(); ++i)
        if (!Files::Replace(source.parent_path() / archive.Names()[i], archive.Read(i))) return false;
    return true;
} catch (const DataError&) {
    return false;
}
