/*
 * Reads and builds ZIP archives in memory with libzip, and packs and unpacks bare zlib streams.
 * Open lists the files in a State that copies of the Archive share; a position in Names is the
 * index that Read expects. Pack goes the other way: libzip pulls each file through FileSource's
 * callback while the archive is being closed, and the finished bytes are then read back from a
 * memory target. Inflate and the archive functions are independent of each other, but both limit
 * how much they unpack.
 */
#include "io/archive.h"

#include <zip.h>
#include <zlib.h>

#include <algorithm>
#include <cstring>
#include <limits>

static constexpr std::uint64_t MAX_UNPACKED_BYTES = 256 << 20;  // limit per archive

// -- zip
struct Archive::State {
    // libzip reads from this buffer without copying it, so it must stay unchanged as long as `zip`
    // is open. The destructor's body closes `zip` before the members are destroyed.
    Bytes content;
    zip_t* zip = nullptr;
    std::vector<std::string> names;
    std::vector<zip_uint64_t> indices;  // indices of the files in `names`; folders are left out
    ~State() {
        if (zip) zip_discard(zip);
    }
};

namespace {
[[noreturn]] void ThrowZipError(zip_error_t* error) {
    // The text belongs to the error object, so it is copied before zip_error_fini frees it.
    const std::string cause = zip_error_strerror(error);
    zip_error_fini(error);
    throw DataError("The archive: " + cause);
}

// Opens an archive, which then owns the source. Frees the source if that fails.
zip_t* OpenZip(zip_source_t* source, int flags) {
    zip_error_t error;
    zip_error_init(&error);
    zip_t* zip = zip_open_from_source(source, flags, &error);
    if (zip) return zip;
    zip_source_free(source);
    ThrowZipError(&error);
}
zip_source_t* MakeSource(const void* data, std::size_t size) {
    zip_error_t error;
    zip_error_init(&error);
    // The 0 tells libzip not to free `data`; the caller keeps it alive.
    if (zip_source_t* source = zip_source_buffer_create(data, size, 0, &error)) return source;
    ThrowZipError(&error);
}
}  // namespace

Archive Archive::Open(Bytes content, const std::string& password) {
    if (content.empty()) throw DataError("The archive is empty");
    Archive archive;
    archive.m_state = std::make_shared<State>();
    State& state = *archive.m_state;
    // The content must be in its final place before a source is made that points to it.
    state.content = std::move(content);
    state.zip = OpenZip(MakeSource(state.content.data(), state.content.size()), ZIP_RDONLY);
    if (!password.empty() && zip_set_default_password(state.zip, password.c_str()) != 0)
        ThrowZipError(zip_get_error(state.zip));

    std::uint64_t totalSize = 0;
    for (zip_int64_t i = 0; i < zip_get_num_entries(state.zip, 0); ++i) {
        zip_stat_t info;
        if (zip_stat_index(state.zip, zip_uint64_t(i), 0, &info) != 0) ThrowZipError(zip_get_error(state.zip));
        const std::string_view name = info.name;
        // Skipped folders make the positions in `names` differ from libzip's own. With a folder at
        // 0 and a file at 1, names[0] belongs to indices[0] == 1.
        if (name.empty() || name.back() == '/') continue;
        // Testing the single size first keeps the sum from overflowing: both summands are then at
        // most 256 MiB. These are stated sizes; Read checks that the data keeps to them.
        if (info.size > MAX_UNPACKED_BYTES || (totalSize += info.size) > MAX_UNPACKED_BYTES)
            throw DataError("The archive unpacks to more than 256 MiB");
        state.names.emplace_back(name);
        state.indices.push_back(zip_uint64_t(i));
    }
    return archive;
}

const std::vector<std::string>& Archive::Names() const { return m_state->names; }

Bytes Archive::Read(std::size_t index) const {
    zip_t* zip = m_state->zip;
    zip_stat_t info;
    if (index >= m_state->indices.size() || zip_stat_index(zip, m_state->indices[index], 0, &info) != 0)
        throw DataError("The archive has no such file");
    const std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> file(zip_fopen_index(zip, m_state->indices[index], 0),
                                                                 zip_fclose);
    if (!file) throw DataError("The archive: " + std::string(zip_strerror(zip)));

    // Asks for one byte more than the stated size: libzip compares the checksum, which also reveals a wrong password,
    // only when it reaches the end of the data.
    Bytes data(info.size + 1);
    std::size_t length = 0;
    // A read may deliver less than asked for, so this goes on until the buffer is full or the data
    // ends. A file of 10 bytes has a buffer of 11: the 10 bytes arrive, then a read returns 0. If
    // an 11th byte arrives, the length check below throws.
    for (zip_int64_t readBytes; length < data.size(); length += std::size_t(readBytes)) {
        readBytes = zip_fread(file.get(), data.data() + length, data.size() - length);
        if (readBytes < 0) throw DataError("The archive's file is damaged, or the password is wrong");
        if (readBytes == 0) break;
    }
    if (length != info.size) throw DataError("The archive's file does not have its stated length");
    data.resize(length);
    return data;
}

namespace {
// Supplies one file to libzip. libzip's own memory source isn't used, because it reports the current time instead of
// `modifiedTime`. That time would get into the encryption header, and readers would reject the right password.
struct FileSource {
    // Not owned. The file must outlive the closing of the archive, which is when libzip reads it.
    const ArchiveFile* file;
    std::size_t offset = 0;

    zip_int64_t Read(void* target, zip_uint64_t length) {
        const std::size_t copiedBytes = std::min<std::size_t>(length, file->content.size() - offset);
        // Empty content may have a null data pointer, which memcpy must not get even for 0 bytes.
        if (copiedBytes) std::memcpy(target, file->content.data() + offset, copiedBytes);
        offset += copiedBytes;
        return zip_int64_t(copiedBytes);
    }
    zip_int64_t FillInfo(zip_stat_t& info) const {
        zip_stat_init(&info);
        // libzip heeds only the fields flagged here.
        info.valid = ZIP_STAT_SIZE | ZIP_STAT_MTIME;
        info.size = file->content.size();
        info.mtime = time_t(file->modifiedTime);
        return sizeof info;
    }
    static zip_int64_t Callback(void* source, void* data, zip_uint64_t length, zip_source_cmd_t command) {
        FileSource& self = *static_cast<FileSource*>(source);
        switch (command) {
            // Rewinds, so that libzip can open and read the same source more than once.
            case ZIP_SOURCE_OPEN: return zip_int64_t(self.offset = 0);
            case ZIP_SOURCE_READ: return self.Read(data, length);
            case ZIP_SOURCE_STAT: return self.FillInfo(*static_cast<zip_stat_t*>(data));
            // There is nothing to release: Pack owns both the FileSource and the file it points
            // to.
            case ZIP_SOURCE_CLOSE:
            case ZIP_SOURCE_FREE: return 0;
            case ZIP_SOURCE_SUPPORTS:
                // The list ends with -1. A command handled above must also be listed here for
                // libzip to use it.
                return zip_source_make_command_bitmap(ZIP_SOURCE_OPEN, ZIP_SOURCE_READ, ZIP_SOURCE_CLOSE,
                                                      ZIP_SOURCE_STAT, ZIP_SOURCE_FREE, -1);
            default: return -1;
        }
    }
};
}  // namespace

// libzip keeps the address of `input` until the archive is closed or discarded, so the object must
// not move until then. A name that is already in the archive makes zip_file_add fail, so
// duplicates end in a DataError.
static void AddFile(zip_t* zip, FileSource& input, const std::string& password) {
    zip_source_t* source = zip_source_function(zip, FileSource::Callback, &input);
    const zip_int64_t index = source ? zip_file_add(zip, input.file->name.c_str(), source, ZIP_FL_ENC_UTF_8) : -1;
    if (index < 0) {
        // The archive takes over the source only if adding succeeds; until then it has to be freed
        // here.
        if (source) zip_source_free(source);
        ThrowZipError(zip_get_error(zip));
    }
    if (!password.empty() &&
        zip_file_set_encryption(zip, zip_uint64_t(index), ZIP_EM_TRAD_PKWARE, password.c_str()) != 0)
        ThrowZipError(zip_get_error(zip));
}

Bytes Archive::Pack(const std::vector<ArchiveFile>& files, const std::string& password) {
    if (files.empty()) {  // libzip would write nothing; an empty archive consists of the end record alone
        Bytes end(22);
        return std::copy_n("PK\5\6", 4, end.begin()), end;
    }
    std::vector<FileSource> sources;
    // The vector must be complete before AddFile passes on addresses of its elements, since
    // growing would move them.
    for (const ArchiveFile& file : files) sources.push_back({&file});
    zip_source_t* target = MakeSource(nullptr, 0);
    // Adds a second reference: one goes to the archive, which drops it on closing, the other to
    // `targetOwner`. If OpenZip fails, it frees the first and `targetOwner` the second.
    zip_source_keep(target);  // read below, after the archive has been closed
    const std::unique_ptr<zip_source_t, void (*)(zip_source_t*)> targetOwner(target, zip_source_free);
    std::unique_ptr<zip_t, void (*)(zip_t*)> zip(OpenZip(target, ZIP_TRUNCATE), zip_discard);
    for (FileSource& source : sources) AddFile(zip.get(), source, password);
    // Only this call reads the files, encrypts them and writes the archive. On success it also
    // frees the zip_t, so the pointer must be released to keep zip_discard from freeing it again.
    // On failure the zip_t remains and its owner discards it.
    if (zip_close(zip.get()) != 0) ThrowZipError(zip_get_error(zip.get()));
    (void)zip.release();

    zip_stat_t info;
    Bytes zipBytes;
    if (zip_source_stat(target, &info) == 0 && zip_source_open(target) == 0) {
        zipBytes.resize(info.size);
        const zip_int64_t readBytes = zip_source_read(target, zipBytes.data(), zipBytes.size());
        zip_source_close(target);
        if (readBytes == zip_int64_t(zipBytes.size())) return zipBytes;
    }
    throw DataError("The archive could not be packed");
}

// -- zlib
Bytes Deflate(ByteView data) {
    // compressBound gives the largest possible result, so the buffer can't be too small. compress2
    // then replaces `length` with the real size.
    uLongf length = compressBound(data.size());
    Bytes output(length);
    if (compress2(output.data(), &length, data.data(), data.size(), 6) != Z_OK) throw DataError("Deflating failed");
    output.resize(length);
    return output;
}

// Unpacks into a buffer that grows as needed, since a zlib stream doesn't state its unpacked size.
// Bytes after the end of the stream are ignored.
Bytes Inflate(ByteView data, std::size_t maxBytes) {
    z_stream stream{};
    if (inflateInit(&stream) != Z_OK) throw DataError("Inflating failed");
    const std::unique_ptr<z_stream, int (*)(z_stream*)> streamEnder(&stream, inflateEnd);
    Bytes output;
    // zlib counts in uInt, which can be narrower than size_t, so longer input and output are
    // handed over in pieces.
    constexpr std::size_t MAX_CHUNK = std::numeric_limits<uInt>::max();
    stream.next_in = const_cast<Bytef*>(data.data());
    std::size_t length = 0, unread = data.size();
    for (int state = Z_OK; state != Z_STREAM_END;) {
        if (length == output.size()) {
            // One byte beyond the limit is enough to notice that there is more data.
            if (length > maxBytes) throw DataError("The data is larger than its limit");
            // For 100 bytes of data and a limit of 1000, the buffer grows from 465 to 931 to 1001
            // bytes. It always gains at least one byte, so inflate has room in each round.
            output.resize(std::min(maxBytes, std::max<std::size_t>(2 * length, 4 * data.size() + 64)) + 1);
        }
        const std::size_t inSize = std::min(unread, MAX_CHUNK), outSize = std::min(output.size() - length, MAX_CHUNK);
        stream.avail_in = uInt(inSize);
        stream.avail_out = uInt(outSize);
        stream.next_out = output.data() + length;
        state = inflate(&stream, Z_NO_FLUSH);
        unread -= inSize - stream.avail_in;
        length += outSize - stream.avail_out;
        // Z_BUF_ERROR means that inflate could make no progress. As there is room for output, with
        // no input left the stream must lack its end.
        const bool isCutShort = state == Z_BUF_ERROR && unread == 0;
        if ((state != Z_OK && state != Z_STREAM_END && state != Z_BUF_ERROR) || isCutShort)
            throw DataError(isCutShort ? "The data is cut short" : "The data is damaged");
    }
    // The stream can end just as it fills the extra byte, and then the check inside the loop is no
    // longer reached.
    if (length > maxBytes) throw DataError("The data is larger than its limit");
    output.resize(length);
    return output;
}
