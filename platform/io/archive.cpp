#include "io/archive.h"

#include <zip.h>
#include <zlib.h>

#include <algorithm>
#include <cstring>
#include <limits>

static constexpr std::uint64_t MAX_UNPACKED_BYTES = 256 << 20;  // limit per archive

// -- zip
struct Archive::State {
    Bytes content;
    zip_t* zip = nullptr;
    std::vector<std::string> names;
    std::vector<zip_uint64_t> indices;  // indices of the files in `names`; folders are left out
    ~State() {
        if (zip) zip_discard(zip);
    }
};

namespace {
[[noreturn]] void Fail(zip_error_t* error) {
    const std::string cause = zip_error_strerror(error);
    zip_error_fini(error);
    throw DataError("The archive: " + cause);
}

// Opens an archive, which then owns the source. Frees the source if that fails.
zip_t* OpenMemory(zip_source_t* source, int flags) {
    zip_error_t error;
    zip_error_init(&error);
    zip_t* zip = zip_open_from_source(source, flags, &error);
    if (zip) return zip;
    zip_source_free(source);
    Fail(&error);
}
zip_source_t* MakeSource(const void* data, std::size_t size) {
    zip_error_t error;
    zip_error_init(&error);
    if (zip_source_t* source = zip_source_buffer_create(data, size, 0, &error)) return source;
    Fail(&error);
}
}  // namespace

Archive Archive::Open(Bytes content, const std::string& password) {
    if (content.empty()) throw DataError("The archive is empty");
    Archive archive;
    archive.m_state = std::make_shared<State>();
    State& state = *archive.m_state;
    state.content = std::move(content);
    state.zip = OpenMemory(MakeSource(state.content.data(), state.content.size()), ZIP_RDONLY);
    if (!password.empty() && zip_set_default_password(state.zip, password.c_str()) != 0) Fail(zip_get_error(state.zip));

    std::uint64_t totalSize = 0;
    for (zip_int64_t i = 0; i < zip_get_num_entries(state.zip, 0); ++i) {
        zip_stat_t info;
        if (zip_stat_index(state.zip, zip_uint64_t(i), 0, &info) != 0) Fail(zip_get_error(state.zip));
        const std::string_view name = info.name;
        if (name.empty() || name.back() == '/') continue;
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
    for (zip_int64_t count; length < data.size(); length += std::size_t(count)) {
        count = zip_fread(file.get(), data.data() + length, data.size() - length);
        if (count < 0) throw DataError("The archive's file is damaged, or the password is wrong");
        if (count == 0) break;
    }
    if (length != info.size) throw DataError("The archive's file does not have its stated length");
    data.resize(length);
    return data;
}

namespace {
// Supplies one file to libzip. libzip's own memory source isn't used, because it reports the current time instead of
// `modifiedTime`. That time would get into the encryption header, and readers would reject the right password.
struct FileSource {
    const ArchiveFile* file;
    std::size_t offset = 0;

    zip_int64_t Read(void* target, zip_uint64_t length) {
        const std::size_t count = std::min<std::size_t>(length, file->content.size() - offset);
        if (count) std::memcpy(target, file->content.data() + offset, count);
        offset += count;
        return zip_int64_t(count);
    }
    zip_int64_t FillFacts(zip_stat_t& facts) const {
        zip_stat_init(&facts);
        facts.valid = ZIP_STAT_SIZE | ZIP_STAT_MTIME;
        facts.size = file->content.size();
        facts.mtime = time_t(file->modifiedTime);
        return sizeof facts;
    }
    static zip_int64_t Callback(void* source, void* data, zip_uint64_t length, zip_source_cmd_t command) {
        FileSource& self = *static_cast<FileSource*>(source);
        switch (command) {
            case ZIP_SOURCE_OPEN: return zip_int64_t(self.offset = 0);
            case ZIP_SOURCE_READ: return self.Read(data, length);
            case ZIP_SOURCE_STAT: return self.FillFacts(*static_cast<zip_stat_t*>(data));
            case ZIP_SOURCE_CLOSE:
            case ZIP_SOURCE_FREE: return 0;
            case ZIP_SOURCE_SUPPORTS:
                return zip_source_make_command_bitmap(ZIP_SOURCE_OPEN, ZIP_SOURCE_READ, ZIP_SOURCE_CLOSE,
                                                      ZIP_SOURCE_STAT, ZIP_SOURCE_FREE, -1);
            default: return -1;
        }
    }
};
}  // namespace

static void AddFile(zip_t* zip, FileSource& input, const std::string& password) {
    zip_source_t* source = zip_source_function(zip, FileSource::Callback, &input);
    const zip_int64_t index = source ? zip_file_add(zip, input.file->name.c_str(), source, ZIP_FL_ENC_UTF_8) : -1;
    if (index < 0) {
        if (source) zip_source_free(source);
        Fail(zip_get_error(zip));
    }
    if (!password.empty() &&
        zip_file_set_encryption(zip, zip_uint64_t(index), ZIP_EM_TRAD_PKWARE, password.c_str()) != 0)
        Fail(zip_get_error(zip));
}

Bytes Archive::Pack(const std::vector<ArchiveFile>& files, const std::string& password) {
    if (files.empty()) {  // libzip would write nothing; an empty archive consists of the end record alone
        Bytes end(22);
        return std::copy_n("PK\5\6", 4, end.begin()), end;
    }
    std::vector<FileSource> sources;
    for (const ArchiveFile& file : files) sources.push_back({&file});
    zip_source_t* target = MakeSource(nullptr, 0);
    zip_source_keep(target);  // read below, after the archive has been closed
    const std::unique_ptr<zip_source_t, void (*)(zip_source_t*)> owner(target, zip_source_free);
    std::unique_ptr<zip_t, void (*)(zip_t*)> zip(OpenMemory(target, ZIP_TRUNCATE), zip_discard);
    for (FileSource& source : sources) AddFile(zip.get(), source, password);
    if (zip_close(zip.get()) != 0) Fail(zip_get_error(zip.get()));
    (void)zip.release();

    zip_stat_t facts;
    Bytes packed;
    if (zip_source_stat(target, &facts) == 0 && zip_source_open(target) == 0) {
        packed.resize(facts.size);
        const zip_int64_t count = zip_source_read(target, packed.data(), packed.size());
        zip_source_close(target);
        if (count == zip_int64_t(packed.size())) return packed;
    }
    throw DataError("The archive could not be packed");
}

// -- zlib
Bytes Deflate(ByteView data) {
    uLongf length = compressBound(data.size());
    Bytes packed(length);
    if (compress2(packed.data(), &length, data.data(), data.size(), 6) != Z_OK) throw DataError("Deflating failed");
    packed.resize(length);
    return packed;
}

Bytes Inflate(ByteView data, std::size_t limitBytes) {
    z_stream stream{};
    if (inflateInit(&stream) != Z_OK) throw DataError("Inflating failed");
    const std::unique_ptr<z_stream, int (*)(z_stream*)> owner(&stream, inflateEnd);
    Bytes unpacked;
    constexpr std::size_t MAX_CHUNK = std::numeric_limits<uInt>::max();
    stream.next_in = const_cast<Bytef*>(data.data());
    std::size_t length = 0, unread = data.size();
    for (int state = Z_OK; state != Z_STREAM_END;) {
        if (length == unpacked.size()) {
            // One byte beyond the limit is enough to notice that there is more data.
            if (length > limitBytes) throw DataError("The data is larger than its limit");
            unpacked.resize(std::min(limitBytes, std::max<std::size_t>(2 * length, 4 * data.size() + 64)) + 1);
        }
        const std::size_t in = std::min(unread, MAX_CHUNK), out = std::min(unpacked.size() - length, MAX_CHUNK);
        stream.avail_in = uInt(in);
        stream.avail_out = uInt(out);
        stream.next_out = unpacked.data() + length;
        state = inflate(&stream, Z_NO_FLUSH);
        unread -= in - stream.avail_in;
        length += out - stream.avail_out;
        const bool isStuck = state == Z_BUF_ERROR && unread == 0;
        if ((state != Z_OK && state != Z_STREAM_END && state != Z_BUF_ERROR) || isStuck)
            throw DataError(isStuck ? "The data is cut short" : "The data is damaged");
    }
    if (length > limitBytes) throw DataError("The data is larger than its limit");
    unpacked.resize(length);
    return unpacked;
}
