// Creates sound files for tests, in the format that bundles contain.
#pragma once
#include <vorbis/vorbisenc.h>

#include <algorithm>
#include <vector>

#include "core/bytes.h"

// Encodes samples as Ogg Vorbis.
inline Bytes ToOgg(const std::vector<float>& samples, int channels, int rate) {
    Bytes out;
    vorbis_info info;
    vorbis_info_init(&info);
    vorbis_encode_init_vbr(&info, channels, rate, 0.3f);
    vorbis_comment comment;
    vorbis_comment_init(&comment);
    vorbis_dsp_state state;
    vorbis_analysis_init(&state, &info);
    vorbis_block block;
    vorbis_block_init(&state, &block);
    ogg_stream_state stream;
    ogg_stream_init(&stream, 1);
    ogg_page page;
    // Flushing closes a page even when it isn't full. The call after the headers makes the audio
    // start on a fresh page, as Ogg Vorbis requires, and the call at the end empties the stream.
    const auto write = [&] {
        while (ogg_stream_flush(&stream, &page)) {
            out.insert(out.end(), page.header, page.header + page.header_len);
            out.insert(out.end(), page.body, page.body + page.body_len);
        }
    };
    ogg_packet packets[3];
    vorbis_analysis_headerout(&state, &comment, &packets[0], &packets[1], &packets[2]);
    // The stream copies each packet, so the encoder may reuse its memory afterwards.
    for (ogg_packet& packet : packets) ogg_stream_packetin(&stream, &packet);
    write();
    const int frames = int(samples.size()) / channels;
    // 2500 frames are passed on as blocks of 1024, 1024, 452 and 0.
    for (int at = 0, count = 1; count > 0; at += count) {
        count = std::min(1024, frames - at);  // 0 at the end, which finishes the stream
        float** to = vorbis_analysis_buffer(&state, 1024);
        // The samples are interleaved, but the encoder takes one array per channel. In stereo,
        // frame 3 comes from samples 6 and 7.
        for (int i = 0; i < count; ++i)
            for (int k = 0; k < channels; ++k) to[k][i] = samples[size_t((at + i) * channels + k)];
        vorbis_analysis_wrote(&state, count);
        while (vorbis_analysis_blockout(&state, &block) == 1) {
            vorbis_analysis(&block, nullptr);
            vorbis_bitrate_addblock(&block);
            ogg_packet packet;
            while (vorbis_bitrate_flushpacket(&state, &packet)) ogg_stream_packetin(&stream, &packet);
        }
    }
    write();
    // The block and the encoder state refer to what was initialized before them, so they are
    // cleared in reverse order.
    ogg_stream_clear(&stream);
    vorbis_block_clear(&block);
    vorbis_dsp_clear(&state);
    vorbis_comment_clear(&comment);
    vorbis_info_clear(&info);
    return out;
}
