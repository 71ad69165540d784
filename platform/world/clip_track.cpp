/*
 * Prepares the keys of a curve and evaluates it at a given time. Finish must run after the last
 * key, since it computes the slopes that smooth curves read. ValuesAt then finds the current key
 * through KeyAt and interpolates towards the next one.
 */
#include "world/clip_track.h"

#include <algorithm>

Clip::Clip() = default;
Clip::Clip(const Clip&) = default;
Clip::~Clip() = default;

void ClipTrack::Finish() {
    size_t keyCount = times.size(), n = size_t(width);
    if (target.kind == ClipTarget::Rotation)
        for (size_t i = n; i < values.size(); i += n) {  // q and -q are the same rotation: take the shorter way
            float dotProduct = 0;
            // The previous key may have been flipped already, so the signs stay consistent along
            // the curve.
            for (size_t c = 0; c < n; ++c) dotProduct += values[i + c] * values[i + c - n];
            for (size_t c = 0; dotProduct < 0 && c < n; ++c) values[i + c] = -values[i + c];
        }
    if (ease != EEase::Smooth) return;
    slopes.assign(values.size(), 0);
    // The first and last keys keep slope 0.
    for (size_t key = 1; key + 1 < keyCount; ++key)
        for (size_t i = key * n; i < key * n + n; ++i)
            slopes[i] =
                SmoothSlope({times[key - 1], values[i - n]}, {times[key], values[i]}, {times[key + 1], values[i + n]});
}

size_t ClipTrack::KeyAt(float time) const {
    auto nextKey = std::upper_bound(times.begin(), times.end(), time);
    // With keys at 0, 1, 1 and 2, time 1 gives index 2, the later of the equal keys.
    return nextKey == times.begin() ? 0 : size_t(nextKey - times.begin()) - 1;
}

void ClipTrack::ValuesAt(float time, float* out) const {
    size_t key = KeyAt(time), n = size_t(width);
    const float* a = &values[key * n];
    // Beyond this test a later key exists, so `duration` is above 0.
    if (time <= times[0] || key + 1 == times.size() || ease == EEase::Step) {
        std::copy(a, a + n, out);
        return;
    }
    const float* b = a + n;
    float duration = times[key + 1] - times[key], t = (time - times[key]) / duration;
    if (ease == EEase::Smooth) {
        const float *from = &slopes[key * n], *to = from + n;
        for (size_t c = 0; c < n; ++c)
            out[c] = SmoothBetween({times[key], a[c]}, from[c], {times[key + 1], b[c]}, to[c], time);
    } else if (target.kind == ClipTarget::Rotation) {
        Quaternion q = Lerp(Quaternion(a[3], a[0], a[1], a[2]), Quaternion(b[3], b[0], b[1], b[2]), t);
        out[0] = q.x, out[1] = q.y, out[2] = q.z, out[3] = q.w;
    } else {
        for (size_t c = 0; c < n; ++c) out[c] = a[c] + (b[c] - a[c]) * t;
    }
}
