/*
 * Turns a material's shader text into GL programs and sets their uniforms. `of` reads a source
 * once, turns its fixed parameters into constants and looks the program up by name and vertex
 * program; `_make` compiles it only when it is new. What a linked program says about itself is
 * gathered by `_link` at the first question, so a browser can go on linking while `is_late` polls
 * a fence. For drawing, call `use` before `set_time` and `apply`, because uniforms go to the
 * current program. After `context_gone`, pointers handed out earlier are dangling.
 */
#include "scene/gl_program.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <cstdlib>

#include "base/files.h"
#include "base/log.h"
#include "base/text.h"
#include "scene/gl_context.h"
#include "scene/gl_textures.h"

namespace qm {

namespace {

// GLSL accepts `#version` only at the very start, so `_make` puts this before both programs and
// CUT has to follow it.
constexpr const char* VERSION = "#version 300 es\nprecision highp float;\nprecision highp int;\n";
// Masks for clipping are in a texture of their own; nested ones are in different channels.
constexpr const char* CUT = R"(
#define CUT
uniform sampler2D cut; uniform vec2 cut_shift;
float cut_cover() { vec4 c = texelFetch(cut, ivec2(gl_FragCoord.xy + cut_shift), 0); return c.r * c.g * c.b * c.a; }
)";

constexpr const char* PLAIN = R"(
in vec2 uv; in vec4 paint; uniform sampler2D picture; out vec4 result;
void main() {
  result = texture(picture, uv) * paint;
#ifdef CUT
  result *= cut_cover();
#endif
}
)";
constexpr const char* FLAT = R"(
in vec2 uv; in vec4 paint; out vec4 result;
void main() {
  result = paint;
#ifdef CUT
  result *= cut_cover();
#endif
}
)";
constexpr const char* COVER = R"(
in vec2 uv; in vec4 paint; uniform sampler2D picture; out vec4 result;
void main() { result = vec4(texture(picture, uv).a * paint.a); }
)";
// Colors are premultiplied, so white at alpha 0.5 is 0.5 in each channel: a red of 0.8 there is
// cut to 0.5, not to 1.
constexpr const char* BRIGHT = R"(
in vec2 uv; in vec4 paint; uniform sampler2D picture; out vec4 result;
void main() {
  vec4 c = texture(picture, uv) * paint;
  result = vec4(min(c.rgb, c.a), c.a);
#ifdef CUT
  result *= cut_cover();
#endif
}
)";

struct Source {
  std::string text;
  std::vector<std::string> fixed;  // compile-time parameters: each value has a program of its own
  bool in_space = false;           // it includes "space"
};
// A map, because its entries stay in place: `of` holds a reference to one source while others may
// be added.
std::map<std::string, Source, std::less<>>& sources() {
  static std::map<std::string, Source, std::less<>> read;
  return read;
}
// A line "#include NAME" stands for "shaders/NAME.glsl".
Source read_source(std::string_view text) {
  constexpr std::string_view INCLUDE = "#include ";
  Source source;
  for (std::string_view line : split(text, "\n", false)) {
    if (starts_with(line, INCLUDE)) {
      const std::string name(line.substr(INCLUDE.size()));
      const Source other = read_source(read_file(data_path("shaders/" + name + ".glsl")));
      source.text += other.text;
      source.in_space = source.in_space || other.in_space || name == "space";
      continue;
    }
    source.text.append(line) += '\n';
    // The name starts after the 12 characters of "uniform int ": "uniform int steps;  // fixed"
    // has its end at 17 and gives "steps".
    const size_t end = line.find(";  // fixed");
    if (starts_with(line, "uniform int ") && end != line.npos) source.fixed.emplace_back(line.substr(12, end - 12));
  }
  return source;
}
// The result is stored even when the file is missing, so the disk is asked and the warning written
// once per name.
const Source& source_of(const std::string& shader) {
  const auto known = sources().find(shader);
  if (known != sources().end()) return known->second;
  std::string text;
  read_file(data_path("shaders/" + shader + ".glsl"), text);
  if (text.empty() && !shader.empty()) QM_WARN("There is no shader " + shader);
  return sources()[shader] = read_source(text);
}

// The second part of a key is compared as an address, not as text. A vertex program must therefore
// stay at the same place, unchanged, as long as programs made with it are kept here.
struct Programs : std::map<std::pair<std::string, const char*>, const GlProgram*> {
  ~Programs() { drop_all(); }
  // Frees only the objects on this side, with no GL calls, so it also works when the context is
  // lost or already closed.
  void drop_all() {
    for (const auto& [key, program] : *this) delete program;
    clear();
  }
};
Programs& programs() {
  static Programs made;
  return made;
}

unsigned compile(unsigned kind, const std::string& source, const std::string& name) {
  const unsigned shader = glCreateShader(kind);
  const char* text = source.c_str();
  glShaderSource(shader, 1, &text, nullptr);
  glCompileShader(shader);
  // In a web page this stays 1, so a shader with errors is passed on and `_link` finds out.
  int good = 1;
#if !defined(__EMSCRIPTEN__)  // a web page would block here; linking reports the errors too
  glGetShaderiv(shader, GL_COMPILE_STATUS, &good);
#endif
  if (good) return shader;
  char message[2000] = "";
  glGetShaderInfoLog(shader, sizeof message, nullptr, message);
  QM_ERROR("The shader " + name + " does not compile: " + message);
  glDeleteShader(shader);
  return 0;
}

}  // namespace

const char* const GlProgram::ON_SCREEN = R"(
layout(location = 0) in vec3 place; layout(location = 1) in vec2 in_uv; layout(location = 2) in vec4 in_color;
uniform vec2 pixels, shift; out vec2 uv; out vec4 paint;
void main() {
  uv = in_uv, paint = in_color;
  gl_Position = vec4(((place.xy + shift) * 2.0 / pixels - 1.0) * place.z, 0.0, place.z);
}
)";

// The end of the vertex program of 3D items.
constexpr const char* PLACING = R"(
void main() {
  vec3 at = in_place, facing = in_normal;
  uv = in_uv, paint = in_color * item_tint;
#ifdef MOVES
  move(at, facing);
#endif
  paint.rgb *= paint.a;
  place = (item_to_world * vec4(at, 1)).xyz, normal = item_normals * facing;
  gl_Position = to_picture * vec4(place, 1);
}
)";

// Null when a shader doesn't compile or, where linking isn't in the background, when the program
// doesn't link. With a fence the program is returned unchecked, and `of` gives null for it once
// `_link` has found it broken.
const GlProgram* GlProgram::_make(const std::string& name, const char* vertex_program,
                                  const std::string& fragment_program) {
  const unsigned vertex = compile(GL_VERTEX_SHADER, std::string(VERSION) + vertex_program, name);
  const unsigned fragment = vertex ? compile(GL_FRAGMENT_SHADER, VERSION + fragment_program, name) : 0;
  if (!fragment) return nullptr;
  auto* program = new GlProgram;  // `programs` owns it
  program->_id = glCreateProgram();
  glAttachShader(program->_id, vertex);
  glAttachShader(program->_id, fragment);
  glLinkProgram(program->_id);
  // GL keeps attached shaders until the program itself goes, so their names can be given up here.
  glDeleteShader(vertex);
  glDeleteShader(fragment);
  // Has to come before the call of `_linked` below, which reads the name and the fragment text.
  // The text is kept without VERSION so that `cut_version` can put CUT in front.
  program->_name = name, program->_vertex_program = vertex_program, program->_fragment_program = fragment_program;
  // Placed behind the link command, the fence can be polled without waiting for the linker.
  if (links_beside()) program->_link_fence = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
  return program->_link_fence || program->_linked().good ? program : nullptr;
}

void GlProgram::_link() const {
  // Must be set first: `location` below calls `_linked`, which would start `_link` again and never
  // end. After a failure it stays, with `good` false, which is how `_is_broken` knows.
  _facts = std::make_unique<Linked>();
  if (_link_fence) glDeleteSync(static_cast<GLsync>(std::exchange(_link_fence, nullptr)));
  int good = 0;
  glGetProgramiv(_id, GL_LINK_STATUS, &good);
  if (!good) return QM_ERROR("The shader " + _name + " does not link");
  _facts->good = true;
  _read_parameters(_fragment_program);
  // glUniform1i needs the program to be current. So the first question about a program, even
  // `slow` or `reads_screen`, also changes which program is in use.
  use();
  // Names the shader doesn't use have location -1, which GL ignores.
  glUniform1i(location("picture"), PICTURE_UNIT);
  glUniform1i(location("screen"), SCREEN_UNIT);
  glUniform1i(location("cut"), CUT_UNIT);
  if (const unsigned world = glGetUniformBlockIndex(_id, "World"); world != GL_INVALID_INDEX)
    glUniformBlockBinding(_id, world, WORLD_BLOCK);
  _facts->time = location("time"), _facts->screen = location("screen");
}

// Never waits. Once the facts are read the fence is gone and the answer is false; before that,
// both the fence and the browser must report the end.
bool GlProgram::_is_linking() const {
  if (_facts || !_link_fence) return false;
  int state = GL_UNSIGNALED, count = 0;
  glGetSynciv(static_cast<GLsync>(_link_fence), GL_SYNC_STATUS, 1, &count, &state);
  return state != GL_SIGNALED || !has_linked(_id);
}

bool GlProgram::is_late(const Material& material, bool cut) {
  const GlProgram* program = links_beside() ? of(material) : nullptr;
  // A missing or broken shader isn't late, as waiting wouldn't help. The version for clipping is
  // started only when the normal one is linked.
  if (!program || program->_is_linking()) return program != nullptr;
  const GlProgram* cut_program = cut ? program->cut_version() : nullptr;
  return cut_program && cut_program->_is_linking();
}

const GlProgram* GlProgram::of(const Material& material, const char* vertex_program) {
  const Source& source = source_of(material.shader);
  // Such a shader needs the inputs of the 3D vertex program. `in_space` comes back here with
  // another vertex program, so this doesn't go round in circles.
  if (source.in_space && vertex_program == ON_SCREEN) return in_space(material);
  std::string name = material.shader;
  const auto value = [&](const std::string& fixed) { return std::to_string(static_cast<int>(material.number(fixed))); };
  for (const std::string& fixed : source.fixed) name += " " + value(fixed);
  const auto key = std::make_pair(name, vertex_program);
  // A stored null is returned as it is, so a broken shader isn't compiled and logged again for
  // every item. Asking `_is_broken` doesn't wait for a link that is still running.
  if (const auto known = programs().find(key); known != programs().end())
    return known->second && known->second->_is_broken() ? nullptr : known->second;
  if (source.text.empty()) return programs()[key] = nullptr;
  std::string text = replace_all(read_file(data_path("shaders/common.glsl")), "#include SHADER", source.text);
  // "uniform int steps;" becomes "const int steps = 2;". It is no longer a uniform then, so
  // `apply` doesn't see it, and a new value takes a new program.
  for (const std::string& fixed : source.fixed)
    text = replace_all(text, "uniform int " + fixed + ";", "const int " + fixed + " = " + value(fixed) + ";");
  return programs()[key] = _make(name, vertex_program, text);
}

// The vertex program is made from the same source, with VERTEX defined, so that a shader can also move the corners.
const GlProgram* GlProgram::in_space(const Material& material) {
  static std::map<std::string, std::string, std::less<>> vertex_programs;
  const Source& source = source_of(material.shader);
  // Shaders without "space" share the entry with the empty name, so they all have one vertex
  // program. The text is filled once and never changed, because its address is part of the key in
  // `programs`.
  std::string& text = vertex_programs[source.in_space ? material.shader : ""];
  if (text.empty())
    text = "#define VERTEX\n" + (source.in_space ? source : read_source("#include space")).text + PLACING;
  return of(material, text.c_str());
}

const GlProgram* GlProgram::_built_in(const char* name, const char* source) {
  // The key holds the fragment source where others have the vertex program, which keeps these
  // apart from a material's shader of the same name.
  const GlProgram*& program = programs()[{name, source}];
  return program ? program : program = _make(name, ON_SCREEN, source);
}
const GlProgram* GlProgram::plain() { return _built_in("plain", PLAIN); }
const GlProgram* GlProgram::flat() { return _built_in("flat", FLAT); }
const GlProgram* GlProgram::cover() { return _built_in("cover", COVER); }
const GlProgram* GlProgram::bright() { return _built_in("bright", BRIGHT); }
// `_name` already contains the fixed values, so each variant has its own clipped version. CUT goes
// in front because the code behind it tests the macro and calls `cut_cover`.
const GlProgram* GlProgram::cut_version() const {
  const std::string name = _name + " (cut)";
  const auto known = programs().find({name, _vertex_program});
  if (known != programs().end()) return known->second;
  return programs()[{name, _vertex_program}] = _make(name, _vertex_program, CUT + _fragment_program);
}
void GlProgram::context_gone() { programs().drop_all(); }

// Keeps a source that is already known under this name, so call it before the shader is first
// used.
void GlProgram::add_source(std::string_view name, std::string_view source) {
  sources().emplace(name, read_source(source));
}

// "uniform float strength;  // = 0.5" sets a parameter's default. "// slow 12" limits the pictures per second.
// "// moves by speed" says that the picture stands still while that parameter is 0, and "// solid 16" that it hides all
// below, except for an edge of that width.
void GlProgram::_read_parameters(const std::string& source) const {
  std::map<std::string, std::vector<float>> usual;
  for (std::string_view line : split(source, "\n", false)) {
    line = trim(line);
    if (starts_with(line, "// slow ")) _facts->slow = std::strtof(std::string(line.substr(8)).c_str(), nullptr);
    if (starts_with(line, "// solid ")) _facts->solid = std::strtof(std::string(line.substr(9)).c_str(), nullptr);
    if (starts_with(line, "// moves by ")) _facts->moved_by = split(line.substr(12), " ", false);
    const size_t end = line.find(';'), value = line.find("// = ");
    if (!starts_with(line, "uniform ") || end == std::string_view::npos || value == std::string_view::npos) continue;
    const std::string_view declared = line.substr(0, end);
    // "uniform vec3 tint;  // = 1, 0.5, 0" stores 1, 0.5 and 0 under "tint", the last word before
    // the semicolon.
    auto& numbers = usual[std::string(declared.substr(declared.rfind(' ') + 1))];
    for (const std::string& number : split(line.substr(value + 5), ",", false))
      numbers.push_back(std::strtof(number.c_str(), nullptr));
  }
  int count = 0;
  glGetProgramiv(_id, GL_ACTIVE_UNIFORMS, &count);
  for (int i = 0; i < count; ++i) {
    char name[100];
    int size = 0;
    unsigned type = 0;
    glGetActiveUniform(_id, i, sizeof name, nullptr, &size, &type, name);
    // GL reports an array as "name[0]", while materials use the bare name.
    const std::string plain_name = split(name, "[")[0];
    // These are set by `_link`, `set_time` or the drawing code. A material can't set a parameter
    // whose name begins with "cut" or "item_".
    if (plain_name == "pixels" || plain_name == "time" || plain_name == "picture" || plain_name == "screen" ||
        plain_name == "shift" || starts_with(plain_name, "cut") || starts_with(plain_name, "item_"))
      continue;
    const int location = glGetUniformLocation(_id, name);
    // Members of a uniform block have no location and are left out. A parameter without a default
    // gets an empty list, which `apply` fills up with zeros.
    if (location >= 0) _facts->parameters.push_back({plain_name, location, type, size, usual[plain_name]});
  }
}

bool GlProgram::moves(const Material& material) const {
  const Linked& facts = _linked();
  // Without a time uniform the picture never moves; with one but no "moves by" line it always
  // does.
  if (facts.time < 0 || facts.moved_by.empty()) return facts.time >= 0;
  return std::any_of(facts.moved_by.begin(), facts.moved_by.end(),
                     [&](const std::string& name) { return material.number(name, 1) != 0; });
}

// Expects premultiplied colors. Both kinds of light keep the target's alpha. With 0.5 in the
// target and 0.4 drawn, `add` gives 0.9 and the other kind 0.5 + 0.4 * 0.5 = 0.7.
void GlProgram::set_blend(Blend blend) {
  if (is_light(blend))
    glBlendFuncSeparate(blend == Blend::add ? GL_ONE : GL_DST_COLOR, GL_ONE, GL_ZERO, GL_ONE);
  else
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
}

void GlProgram::use() const { glUseProgram(_id); }

int GlProgram::location(const char* uniform) const {
  auto& locations = _linked().locations;
  const auto known = locations.find(uniform);
  // A location of -1 is stored too, so GL is asked once per name.
  return known != locations.end() ? known->second : locations[uniform] = glGetUniformLocation(_id, uniform);
}

void GlProgram::set_time(double seconds) const {
  constexpr double ROUND = 3600;  // a shader's floats are too coarse for a whole day in seconds
  // At 86400 a float has steps of about 0.008 seconds, below 3600 at most 0.00025. The time starts
  // again each hour, so 3661 gives 61, and a movement whose period doesn't divide 3600 jumps
  // there.
  if (_linked().time >= 0) glUniform1f(_linked().time, static_cast<float>(std::fmod(seconds, ROUND)));
}

void GlProgram::apply(const Material& material) const {
  int unit = FIRST_UNIT;
  for (const Parameter& parameter : _linked().parameters) {
    const Material::Value* value = material.get(parameter.name);
    const TextureRef* texture = value ? std::get_if<TextureRef>(value) : nullptr;
    if (parameter.type == GL_SAMPLER_2D) {
      if (texture && *texture) {
        // Chosen before `GlTextures::of`, which may have to load the picture and bind it on the
        // way; the binding of PICTURE_UNIT stays untouched.
        glActiveTexture(GL_TEXTURE0 + unit);
        glBindTexture(GL_TEXTURE_2D, GlTextures::of(**texture));
        // Without a sampler object the texture's own filters count.
        glBindSampler(unit, 0);
        glActiveTexture(GL_TEXTURE0);
      }
      // A sampler takes its unit even without a picture, so units depend only on the order of the
      // parameters.
      glUniform1i(parameter.location, unit++);
      continue;
    }
    // All else is a row of numbers.
    std::vector<float> numbers = parameter.usual;
    if (value) {
      numbers.clear();
      const auto add = [&](const Color& c) {
        numbers.insert(numbers.end(), {c.r, c.g, c.b});
        // A vec3 takes a color without its alpha.
        if (parameter.type == GL_FLOAT_VEC4) numbers.push_back(c.a);
      };
      if (const float* real = std::get_if<float>(value))
        numbers = {*real};
      else if (const int* whole = std::get_if<int>(value))
        numbers = {float(*whole)};
      else if (const Vec2* pair = std::get_if<Vec2>(value))
        numbers = {pair->x, pair->y};
      else if (const Color* color = std::get_if<Color>(value))
        add(*color);
      else if (const auto* colors = std::get_if<std::vector<Color>>(value))
        std::for_each(colors->begin(), colors->end(), add);
      else if (const auto* points = std::get_if<std::vector<Vec2>>(value))
        for (Vec2 p : *points) numbers.insert(numbers.end(), {p.x, p.y});
    }
    const int width = parameter.type == GL_FLOAT_VEC2   ? 2
                      : parameter.type == GL_FLOAT_VEC3 ? 3
                      : parameter.type == GL_FLOAT_VEC4 ? 4
                                                        : 1;
    // Fits the numbers to what GL will read: two colors for a vec4 array of 3 are 8 numbers and
    // get 4 zeros, while surplus ones are cut off. It also makes sure that `numbers[0]` exists
    // below.
    numbers.resize(size_t(width) * parameter.count);
    switch (parameter.type) {
      case GL_FLOAT: glUniform1fv(parameter.location, parameter.count, numbers.data()); break;
      case GL_FLOAT_VEC2: glUniform2fv(parameter.location, parameter.count, numbers.data()); break;
      case GL_FLOAT_VEC3: glUniform3fv(parameter.location, parameter.count, numbers.data()); break;
      case GL_FLOAT_VEC4: glUniform4fv(parameter.location, parameter.count, numbers.data()); break;
      default: glUniform1i(parameter.location, static_cast<int>(numbers[0]));  // int, bool
    }
  }
}

}  // namespace qm
