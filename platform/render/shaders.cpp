// The shaders' sources. Each is a function `Shade` that returns a pixel's colour; the code around it is shared.
#include <map>

#include "core/log.h"
#include "core/preparing.h"
#include "render/card.h"

// The vertex shader of all formats; a macro in the header chooses the part. IMAGE needs no buffer:
// vertices 0, 1 and 2 lie at (-1, -1), (3, -1) and (-1, 3), one triangle that covers the whole
// picture. MESH reads its matrix as three rows from attributes 6 to 8. SKIN mixes the rows of four
// bones by their weights; 768 vectors are 256 bones of three rows, as many as a byte can number.
// STRIP positions are in world space already.
static constexpr const char* VERTEX_CODE = R"(
layout(std140) uniform View { mat4 toPicture; vec4 eye; vec4 clock; };
out vec3 position;
out vec3 normal;
out vec2 uv;
out vec4 tint;
#if defined(IMAGE)
void main() {
    uv = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0;
    tint = vec4(1);
    gl_Position = vec4(uv * 2.0 - 1.0, 0, 1);
}
#elif defined(QUAD)
layout(location = 0) in vec2 aPosition;
layout(location = 2) in vec2 aUv;
layout(location = 3) in vec4 aTint;
uniform mat4 toScreen;
void main() {
    position = vec3(aPosition, 0);
    uv = aUv;
    tint = aTint;
    gl_Position = toScreen * vec4(aPosition, 0, 1);
}
#else
layout(location = 0) in vec3 aPosition;
layout(location = 2) in vec2 aUv;
layout(location = 3) in vec4 aTint;
#if defined(STRIP)
void main() {
    position = aPosition;
#else
layout(location = 1) in vec3 aNormal;
#if defined(SKIN)
layout(location = 4) in uvec4 aBones;
layout(location = 5) in vec4 aWeights;
layout(std140) uniform Skeleton { vec4 bones[768]; };
#else
layout(location = 6) in vec4 aRow0;
layout(location = 7) in vec4 aRow1;
layout(location = 8) in vec4 aRow2;
#endif
void main() {
#if defined(SKIN)
    vec4 row0 = vec4(0), row1 = vec4(0), row2 = vec4(0);
    for (int i = 0; i < 4; ++i) {
        int at = int(aBones[i]) * 3;
        row0 += bones[at] * aWeights[i];
        row1 += bones[at + 1] * aWeights[i];
        row2 += bones[at + 2] * aWeights[i];
    }
#else
    vec4 row0 = aRow0, row1 = aRow1, row2 = aRow2;
#endif
    vec4 vertex = vec4(aPosition, 1);
    position = vec3(dot(row0, vertex), dot(row1, vertex), dot(row2, vertex));
    // Normals are scaled inversely. Otherwise an uneven scale would tilt them against their surface.
    vec3 scale = row0.xyz * row0.xyz + row1.xyz * row1.xyz + row2.xyz * row2.xyz;
    vec3 scaledNormal = aNormal / max(scale, vec3(1e-12));
    normal = vec3(dot(row0.xyz, scaledNormal), dot(row1.xyz, scaledNormal), dot(row2.xyz, scaledNormal));
#endif
    uv = aUv;
    tint = aTint;
    gl_Position = toPicture * vec4(position, 1);
}
#endif
)";

static constexpr const char* FRAGMENT_CODE = R"(
layout(std140) uniform View { mat4 toPicture; vec4 eye; vec4 clock; };
in vec3 position;
in vec3 normal;
in vec2 uv;
in vec4 tint;
out vec4 result;
#if defined(QUAD)
uniform vec4 window;  // lower left and upper right corner of the clipping area
uniform vec2 softness;
uniform float fade;
#elif !defined(IMAGE)
layout(std140) uniform Light { vec4 sunward; vec4 sun; vec4 ambient; vec4 fog; vec4 fogReach; };
#endif

vec4 SamplePicture(sampler2D picture, vec4 tiling, float isPremultiplied) {
#if defined(QUAD)
    vec4 color = texture(picture, uv * tiling.xy + tiling.zw, -0.5);  // -0.5 selects sharper mipmaps
#else
    vec4 color = texture(picture, uv * tiling.xy + tiling.zw);
#endif
    if (isPremultiplied > 0.5) {  // divides by alpha; additive light has alpha 0, so its brightness is used instead
        float opacity = max(color.a, max(color.r, max(color.g, color.b)));
        color = opacity > 0.0 ? vec4(color.rgb / opacity, opacity) : vec4(0);
    }
    return color;
}

vec3 ApplyLight(vec3 color) {
#if defined(MESH) || defined(SKIN)
    if (dot(normal, normal) < 1e-12) return color;
    float facing = max(dot(normalize(normal), sunward.xyz), 0.0);
    vec3 light = min(ambient.rgb + sun.rgb * facing, vec3(1.25)), clampedLight = min(light, vec3(1));
    vec3 tone = color * clampedLight;
    return tone + tone * (1.0 - tone) * (light - clampedLight) * 2.4;  // surfaces that face the sun get a lighter tone
#else
    return color;
#endif
}
// Only parts in the team's colour have a low alpha in `tint`. They are red for enemies.
vec4 TeamPaint(float isEnemy) { return vec4(tint.a < 0.5 && isEnemy > 0.5 ? tint.brr : tint.rgb, 1); }
// A decal is visible where its alpha reaches the limit. 1 hides it, 0 shows all but its fully transparent parts.
bool HasDecal(float alpha, float limit) { return limit < 1.0 && alpha >= max(limit, 0.004); }

// Returns the share of a pixel's four samples to draw. Unlike blending, this needs no sorting by distance. Close to the
// camera, parts that are less than half opaque are discarded, because they could veil the whole picture.
float Coverage(float alpha) {
    if (alpha >= 1.0) return 1.0;
    float samples = ceil(alpha * 4.0 - 0.01);
    if (samples < 0.5 || (alpha < 0.5 && distance(position, eye.xyz) < 65.0)) discard;
    return samples * 0.25 + 0.01;
}
)";

// Calls `Shade` and adds what the shaders share. A rectangle fades towards the edge of its window:
// with a softness of 10, a point 5 inside has half its alpha, and without softness the 1e-4 gives
// a hard edge. Fog weakens additive light instead of tinting it, because the fog's colour would
// otherwise be added to the picture. Additive light is written with alpha 0, which hides nothing
// behind it when blended as premultiplied colour. With alpha to coverage the colour isn't
// multiplied, as its alpha is a share of samples.
static constexpr const char* FRAGMENT_END = R"(
void main() {
    vec4 color = Shade();
#if defined(QUAD)
    vec2 edgeDistance = min(position.xy - window.xy, window.zw - position.xy);
    vec2 clip = clamp(edgeDistance / max(softness, vec2(1e-4)), 0.0, 1.0);
    color.a = clamp(color.a * fade * clip.x * clip.y, 0.0, 1.0);
#elif !defined(IMAGE)
    float fogDensity = clamp((distance(position, eye.xyz) - fogReach.x) * fogReach.y, 0.0, 1.0) * fog.a;
#if defined(LIGHT)
    color.a *= 1.0 - fogDensity;
#else
    color.rgb = mix(color.rgb, fog.rgb, fogDensity);
#endif
#endif
    color = clamp(color, 0.0, 1.0);
#if defined(LIGHT)
    result = vec4(color.rgb * color.a, 0);
#elif defined(ALPHA_TO_COVERAGE)
    result = color;
#else
    result = vec4(color.rgb * color.a, color.a);
#endif
}
)";

using enum ShaderInfo::PropertyKind;
// Returns an alpha of 1, so neither the picture nor `_Color` can make such a surface transparent.
static constexpr const char* PLAIN_CODE = R"(vec4 Shade() {
    vec4 color = PICTURE(_MainTex) * _Color * tint;
    return vec4(ApplyLight(color.rgb), 1);
})";
// `BuildProgram` declares the uniforms from `properties`, so a name used in the code but not
// listed doesn't compile; `Shaders` adds `_MainTex` and mostly `_Color`. The entry without a name
// must stay last, because `UnknownShader` takes the last one. A `_TintColor` of 0.5 is neutral, as
// the code doubles it. The two sines of "Water" add up to between -2 and 2, and only sums from
// 1.55 on become crests. "RadialBlur" divides by 11: the pixel itself and ten samples on the line
// through the centre.
static ShaderInfo s_shaders[] = {
    {.name = "Standard", .code = PLAIN_CODE},
    {.name = "Solid", .code = PLAIN_CODE},
    {.name = "Vehicle",
     .usesAlphaToCoverage = true,
     .code = R"(vec4 Shade() {
        vec4 color = PICTURE(_MainTex) * _Color * TeamPaint(_IsEnemy);
        vec4 decal = PICTURE(_SubTex);
        if (HasDecal(decal.a, _Cutoff)) color.rgb = decal.rgb;
        color.rgb = mix(ApplyLight(color.rgb), vec3(1), clamp(_Damage, 0.0, 1.0) * 0.5);
        float rim = 1.0 - abs(dot(normalize(normal + vec3(1e-6)), normalize(eye.xyz - position)));
        color.rgb += vec3(1, 0.77, 0.19) * clamp(_SuperPower, 0.0, 1.0) * (0.2 + 0.8 * rim * rim) *
                     (0.8 + 0.2 * sin(clock.x * 7.0));
        return vec4(color.rgb, Coverage(_Alpha));
    })",
     .properties = {{"_SubTex", Picture, {}},
                    {"_Cutoff", Number, Vector4(1)},
                    {"_Alpha", Number, Vector4(1)},
                    {"_IsEnemy", Number, {}},
                    {"_Damage", Number, {}},
                    {"_SuperPower", Number, {}}}},
    {.name = "Rider",
     .usesAlphaToCoverage = true,
     .code = R"(vec4 Shade() {
        vec4 color = PICTURE(_MainTex) * _Color * TeamPaint(_IsEnemy);
        vec4 decal = PICTURE(_SubTex);
        if (HasDecal(decal.a, _Cutoff)) color.rgb = mix(color.rgb, decal.rgb * _ColorPower, clamp(_SubAlpha, 0.0, 1.0));
        return vec4(ApplyLight(color.rgb), Coverage(_Alpha));
    })",
     .properties = {{"_SubTex", Picture, {}},
                    {"_Cutoff", Number, Vector4(1)},
                    {"_SubAlpha", Number, Vector4(1)},
                    {"_ColorPower", Number, Vector4(1)},
                    {"_IsEnemy", Number, {}},
                    {"_Alpha", Number, Vector4(1)}}},
    {.name = "Transparent/ObjectAlpah",
     .usesAlphaToCoverage = true,
     .code = R"(vec4 Shade() {
        if (distance(position, eye.xyz) < _MinDistance) discard;
        vec4 color = PICTURE(_MainTex) * _Color * tint;
        return vec4(ApplyLight(color.rgb), Coverage(_Color.a * _Alpha));
    })",
     .properties = {{"_Alpha", Number, Vector4(1)}, {"_MinDistance", Number, {}}}},
    {.name = "NORQ/WeaponTransparentAdd",
     .usesAlphaToCoverage = true,
     .code = R"(vec4 Shade() {
        vec4 color = PICTURE(_MainTex) * _Color * TeamPaint(_IsEnemy);
        vec4 decal = PICTURE(_SubTex);
        vec3 light = HasDecal(decal.a, _Cutoff) ? decal.rgb * decal.a : vec3(0);
        return vec4(ApplyLight(color.rgb) + light, Coverage(_Alpha));
    })",
     .properties = {{"_SubTex", Picture, {}},
                    {"_Cutoff", Number, Vector4(1)},
                    {"_IsEnemy", Number, {}},
                    {"_Alpha", Number, Vector4(1)}}},
    {.name = "Add",
     .queue = 3000,
     .isAdditive = true,
     .isTwoSided = true,
     .code = R"(vec4 Shade() {
        return PICTURE(_MainTex) * _Color * tint * _TintColor * 2.0;
    })",
     .properties = {{"_TintColor", Vector, Vector4(0.5f)}}},
    {.name = "Blend",
     .queue = 3000,
     .isTwoSided = true,
     .code = R"(vec4 Shade() {
        return PICTURE(_MainTex) * _Color * tint * _TintColor * 2.0 * vec4(1, 1, 1, _Alpha);
    })",
     .properties = {{"_TintColor", Vector, Vector4(0.5f)}, {"_Alpha", Number, Vector4(1)}}},
    {.name = "Water",
     .code = R"(vec4 Shade() {
        vec2 at = position.xz * _WaveScale;
        vec4 flow = _WaveOffset + WaveSpeed * clock.x * 0.01;
        float wave = sin(at.x + flow.x * 6.0 + sin(at.y * 0.7 + flow.y * 6.0) * 1.7);
        wave += sin(at.y * 1.3 - flow.z * 6.0 + sin(at.x * 0.6 + flow.w * 6.0) * 1.9);
        vec4 color = PICTURE(_MainTex) * _Color * tint;
        float crest = step(1.55, wave) * 0.35 - step(wave, -1.3) * 0.08;  // light crests, dark troughs
        return vec4(ApplyLight(color.rgb) + crest * (1.0 - color.rgb * 0.5), 1);
    })",
     .properties = {{"WaveSpeed", Vector, Vector4(9, 4.5f, -8, -3.5f)},
                    {"_WaveScale", Number, Vector4(0.15f)},
                    {"_WaveOffset", Vector, {}}}},
    {.name = "RadialBlur",
     .isTwoSided = true,
     .code = R"(vec4 Shade() {
        vec2 inward = vec2(0.5) - uv;
        float dist = length(inward);
        vec4 color = texture(_MainTex, uv);
        vec4 sum = color;
        float steps[10] = float[10](-0.8, -0.5, -0.3, -0.2, -0.1, 0.1, 0.2, 0.3, 0.5, 0.8);
        for (int i = 0; i < 10; ++i) sum += texture(_MainTex, uv + inward / max(dist, 1e-4) * steps[i] * _BlurWidth * 0.1);
        return vec4(mix(color.rgb, sum.rgb / 11.0, clamp(dist * _BlurStrength, 0.0, 1.0)), 1);
    })",
     .properties = {{"_BlurStrength", Number, Vector4(3)}, {"_BlurWidth", Number, {}}}},
    {.name = "Interface",
     .queue = 3000,
     .isTwoSided = true,
     .code = R"(vec4 Shade() {
        vec4 color = PICTURE(_MainTex) * tint;
        return vec4(color.rgb, color.a * PICTURE(_Alpha).a);
    })",
     .properties = {{"_Alpha", Picture, {}}}},
    // Like "Interface", but texture coordinates from 2 on are those of emoji, in a texture of their own.
    {.name = "Text",
     .queue = 3000,
     .isTwoSided = true,
     .code = R"(vec4 Shade() {
        vec4 letter = PICTURE(_MainTex), emoji = PICTURE(_Emoji);
        emoji.rgb /= max(emoji.a, 0.004);
        return (uv.x < 2.0 ? letter : emoji) * tint;
    })",
     .properties = {{"_Emoji", Picture, {}}}},
    {.name = "", .code = "vec4 Shade() { return vec4(1, 0, 1, 1); }"},
};

// The way to reach the table: its entries lack ids and the common properties until the first call
// has completed them. Other functions must not read `s_shaders` directly.
static std::span<const ShaderInfo> Shaders() {
    [[maybe_unused]] static const bool s_areShadersReady = [] {
        // Uses the array itself. A call of `Shaders` or `FindShader` in this loop would enter the
        // initialisation of the same static again.
        for (ShaderInfo& shader : s_shaders) {
            std::string_view name = shader.name;
            // The code of these three doesn't read `_Color`.
            if (name != "RadialBlur" && name != "Interface" && name != "Text")
                shader.properties.insert(shader.properties.begin(), {"_Color", Vector, Vector4(1)});
            // Inserted last and at the front, so `_MainTex` is the first property of every shader
            // and gets texture unit 0 in `BuildProgram`.
            shader.properties.insert(shader.properties.begin(), {"_MainTex", Picture, {}});
            for (ShaderInfo::Property& property : shader.properties) property.id = PropertyId(property.name);
        }
        return true;
    }();
    return s_shaders;
}
// An empty name finds nothing, although the magenta entry has just that name; callers can so tell
// that a shader is unknown. The pointer stays valid, because the table is static.
const ShaderInfo* FindShader(std::string_view name) {
    for (const ShaderInfo& shader : Shaders())
        if (shader.name == name && !name.empty()) return &shader;
    return nullptr;
}
const ShaderInfo& UnknownShader() { return Shaders().back(); }

// Null if the shader has no such property. The lists are short, so a plain search will do.
const ShaderInfo::Property* ShaderInfo::Find(int id) const {
    for (const Property& property : properties)
        if (property.id == id) return &property;
    return nullptr;
}

// -- programs
static GLuint Compile(GLenum shaderType, const std::string& code, const char* name) {
    // A failure is logged, but the shader is returned all the same. Linking then fails too, and
    // `BuildProgram` deals with that in one place.
    GLuint shader = glCreateShader(shaderType);
    const char* text = code.c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    GLint isCompiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &isCompiled);
    if (!isCompiled) {
        char log[2000] = "";
        glGetShaderInfoLog(shader, sizeof log, nullptr, log);
        Log(ELog::Error, std::string("The shader ") + name + " does not compile: " + log);
    }
    return shader;
}

static Program BuildProgram(const ShaderInfo& shader, VertexFormat format) {
    // In the order of `VertexFormat`, whose value is the index. A new format needs its macro at
    // the same place.
    static constexpr const char* formatMacros[] = {"MESH", "SKIN", "STRIP", "QUAD", "IMAGE"};
    Preparing::Report(EPreparedResource::Shader, shader.name + std::string(" ") + formatMacros[int(format)]);
    // `#version` has to be the very first line, so the header goes before everything else.
    // Fragment shaders in GLSL ES have no default precision for float, hence the precision lines.
    std::string header = "#version 300 es\nprecision highp float;\nprecision highp int;\nprecision highp sampler2D;\n";
    // At most one of the two macros is set; an additive shader never uses alpha to coverage.
    header += std::string("#define ") + formatMacros[int(format)] + "\n" +
              (shader.isAdditive            ? "#define LIGHT\n"
               : shader.usesAlphaToCoverage ? "#define ALPHA_TO_COVERAGE\n"
                                            : "");
    std::string fragmentCode = header + FRAGMENT_CODE;
    // GLSL can't join names in a macro, so PICTURE(name) is replaced here.
    std::string code = shader.code;
    // A picture gets three uniforms: the sampler, its tiling, and a flag that says whether its
    // colours are premultiplied. Numbers and vectors get one.
    for (const ShaderInfo::Property& property : shader.properties) {
        std::string name = property.name;
        if (property.kind == Picture) {
            fragmentCode +=
                "uniform sampler2D " + name + ";\nuniform vec4 " + name + "Tiling;\nuniform float " + name + "Ready;\n";
            std::string macro = "PICTURE(" + name + ")";
            // PICTURE(_MainTex) becomes SamplePicture(_MainTex, _MainTexTiling, _MainTexReady).
            // The loop ends because the new text doesn't contain the macro. The macro must be
            // written without spaces, or it isn't found.
            for (size_t at; (at = code.find(macro)) != code.npos;)
                code.replace(at, macro.size(), "SamplePicture(" + name + ", " + name + "Tiling, " + name + "Ready)");
        } else {
            fragmentCode += (property.kind == Number ? "uniform float " : "uniform vec4 ") + name + ";\n";
        }
    }
    GLuint vertexShader = Compile(GL_VERTEX_SHADER, header + VERTEX_CODE, shader.name);
    GLuint fragmentShader = Compile(GL_FRAGMENT_SHADER, fragmentCode + code + FRAGMENT_END, shader.name);

    Program program;
    program.handle = glCreateProgram();
    glAttachShader(program.handle, vertexShader);
    glAttachShader(program.handle, fragmentShader);
    glLinkProgram(program.handle);
    // Attached shaders are only marked here; OpenGL frees them together with the program.
    glDeleteShader(vertexShader);
    glDeleteShader(fragmentShader);
    GLint isLinked = 0;
    glGetProgramiv(program.handle, GL_LINK_STATUS, &isLinked);
    // A failed program is returned without slots. `ProgramOf` keeps it as well, so it isn't built
    // and logged again for every shape.
    if (!isLinked) {
        char log[2000] = "";
        glGetProgramInfoLog(program.handle, sizeof log, nullptr, log);
        Log(ELog::Error, std::string("The shader ") + shader.name + " does not link: " + log);
        return program;
    }
    // `glUniform1i` below sets values of the current program. The program stays current after the
    // return.
    glUseProgram(program.handle);
    // GLSL ES 3.00 can't state a block's binding in the shader, so it is set here. Blocks that a
    // format lacks, such as Skeleton outside of SKIN, have no index and are skipped.
    for (auto [name, block] : {std::pair("View", ViewBlock), {"Light", LightBlock}, {"Skeleton", BoneBlock}})
        if (GLuint at = glGetUniformBlockIndex(program.handle, name); at != GL_INVALID_INDEX)
            glUniformBlockBinding(program.handle, at, block);
    int textureUnit = 0;
    const Vector4 unsentValue(std::numeric_limits<float>::quiet_NaN());  // differs from every value
    for (const ShaderInfo::Property& property : shader.properties) {
        std::string name = property.name;
        // Points into the shader table, so its property lists must not change after `Shaders` has
        // completed them. A uniform that the code doesn't use has the location -1, which
        // `glUniform` calls ignore.
        Program::Slot slot{&property, glGetUniformLocation(program.handle, property.name), -1, -1, 0, unsentValue, -1};
        if (property.kind == Picture) {
            // Units follow the order of the pictures: in "Vehicle", `_MainTex` gets 0 and
            // `_SubTex` gets 1. They are set once, since they never change for a program.
            slot.unit = textureUnit++;
            slot.tilingLocation = glGetUniformLocation(program.handle, (name + "Tiling").c_str());
            slot.premultipliedLocation = glGetUniformLocation(program.handle, (name + "Ready").c_str());
            glUniform1i(slot.location, slot.unit);
        }
        program.slots.push_back(slot);
    }
    // These four exist only in the QUAD format; for the others the locations are -1.
    program.toScreenLocation = glGetUniformLocation(program.handle, "toScreen");
    program.windowLocation = glGetUniformLocation(program.handle, "window");
    program.softnessLocation = glGetUniformLocation(program.handle, "softness");
    program.fadeLocation = glGetUniformLocation(program.handle, "fade");
    return program;
}

namespace {
// The programs of one OpenGL context, and how far `BuildNextProgram` has come with them. They are
// replaced together.
struct ProgramList {
    CreationContext context;
    std::map<std::pair<const ShaderInfo*, VertexFormat>, Program> programs;
    size_t nextCommonIndex = 0;
};
}  // namespace
// When the context is no longer valid, the list starts empty and programs are built again as
// needed. References from `ProgramOf` end at that moment, so they must not be kept across a change
// of context.
static ProgramList& Programs() {
    static ProgramList list;
    if (!list.context.IsValid()) list = {};
    return list;
}
Program& ProgramOf(const ShaderInfo& shader, VertexFormat format) {
    // Builds a program at its first use, which can hold up the frame; `BuildNextProgram` does it
    // earlier for the common ones. Adding to a `std::map` doesn't move its entries, so references
    // to other programs stay valid.
    auto [at, isNew] = Programs().programs.try_emplace({&shader, format});
    if (isNew) at->second = BuildProgram(shader, format);
    return at->second;
}
// Lists the combinations worth building early: 8 shaders for meshes and skins, 2 for strips and
// meshes, and 3 with one format, 23 programs in all. Others, such as a two-sided shader on a skin,
// are left to `ProgramOf`.
static std::vector<std::pair<const ShaderInfo*, VertexFormat>> CommonPrograms() {
    std::vector<std::pair<const ShaderInfo*, VertexFormat>> programs;
    for (const ShaderInfo& shader : Shaders()) {
        const std::string_view name = shader.name;
        // The names are tested before `isTwoSided`, because these three shaders are two-sided as
        // well and would otherwise be built for strips and meshes.
        if (name == "RadialBlur")
            programs.emplace_back(&shader, VertexFormat::Image);
        else if (name == "Interface" || name == "Text")
            programs.emplace_back(&shader, VertexFormat::Quad);
        else if (shader.isTwoSided)
            programs.insert(programs.end(), {{&shader, VertexFormat::Strip}, {&shader, VertexFormat::Mesh}});
        else
            programs.insert(programs.end(), {{&shader, VertexFormat::Mesh}, {&shader, VertexFormat::Skin}});
    }
    return programs;
}
// Builds at most one program a call, so that the work can be spread over many frames. If
// `ProgramOf` has already built it, the call only moves on, and after the last one it does
// nothing. A new context starts again from the first.
void BuildNextProgram() {
    static const auto s_commonPrograms = CommonPrograms();
    size_t& nextIndex = Programs().nextCommonIndex;
    if (nextIndex < s_commonPrograms.size())
        ProgramOf(*s_commonPrograms[nextIndex].first, s_commonPrograms[nextIndex].second), ++nextIndex;
}
void ForgetMaterials() {
    // Only clears the mark; the compiled programs stay.
    for (auto& [key, program] : Programs().programs) program.isResolved = false;
}
