#include "game/content/www_object.h"

#include "core/log.h"
#include "render/render.h"

const Bytes& WWW::bytes() const {
    static const Bytes s_noBytes;
    return isDone() ? m_answer.Result().body : s_noBytes;
}

Ref<Texture> WWW::texture() const try {
    return bytes().empty() ? Ref<Texture>() : Own(Texture::Decode(bytes()));
} catch (const DataError& error) {
    Log(ELog::Warning, std::string("A downloaded picture can't be read: ") + error.what());
    return {};
}
