/*
 * Collects the pieces of one frame, joins those that can share a draw call, and draws them with
 * OpenGL ES. `begin` empties the list, `add_mask` and `add` fill it, `upload` sends vertices and
 * indices and draws the masks onto their sheet, and `run` then draws the calls that touch a
 * region. That order matters: `upload` sets the index offsets and mask shifts that `run` reads.
 * Vertices are moved and tinted on the way in, so a call is set apart by its Look alone.
 * Everything here needs the GL context to be current.
 */
#include "scene/draw_list.h"

#include <GLES3/gl3.h>

#include "scene/gl_textures.h"
#include "scene/stage.h"

namespace qm {

namespace {

constexpr size_t LOOK_BACK = 24;       // earlier calls that a piece may join
constexpr float MUCH_SMALLER = 1.25f;  // from this many texels per pixel on, mipmaps are used
constexpr float OVER_WHITE = 1.002f;

// A sampler bound to a unit overrules the filters of the texture there, so one texture can be
// drawn sharp, smooth or exact without changing it.
unsigned make_sampler(int smaller, int larger = GL_LINEAR) {
  unsigned name = 0;
  glGenSamplers(1, &name);
  glSamplerParameteri(name, GL_TEXTURE_MIN_FILTER, smaller);
  glSamplerParameteri(name, GL_TEXTURE_MAG_FILTER, larger);
  glSamplerParameteri(name, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glSamplerParameteri(name, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
  return name;
}

bool holds(const Rect& outer, const Rect& inner) {
  return outer.left() <= inner.left() && outer.top() <= inner.top() && outer.right() >= inner.right() &&
         outer.bottom() >= inner.bottom();
}

void scissor(const Rect& box) {
  glScissor(static_cast<int>(box.left()), static_cast<int>(box.top()), static_cast<int>(box.size.x),
            static_cast<int>(box.size.y));
}

}  // namespace

DrawList::DrawList() {
  glGenVertexArrays(1, &_vertex_array);
  glGenBuffers(1, &_vertex_buffer);
  glGenBuffers(1, &_index_buffer);
  _sharp = make_sampler(GL_LINEAR), _smooth = make_sampler(GL_LINEAR_MIPMAP_LINEAR);
  _exact = make_sampler(GL_NEAREST, GL_NEAREST);
  // `make` has to leave the new texture bound, since the upload below goes to whatever is bound.
  // Sampling this white texel leaves a vertex color as it is, which serves parts without a
  // picture.
  _white = GlTextures::make(1, 1, false);
  const uint8_t white[4] = {255, 255, 255, 255};
  glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, white);
}

DrawList::~DrawList() {
  const unsigned buffers[] = {_vertex_buffer, _index_buffer}, samplers[] = {_sharp, _smooth, _exact},
                 textures[] = {_white, _copy};
  glDeleteVertexArrays(1, &_vertex_array);
  glDeleteBuffers(2, buffers), glDeleteSamplers(3, samplers), glDeleteTextures(2, textures);
  glDeleteTextures(static_cast<int>(_pages.size()), _pages.data());
}

// ---- Filling it ----

void DrawList::begin(Vec2 pixels) {
  _pixels = pixels;
  // The calls themselves stay in `_calls`: with the count at 0 they are filled again, and their
  // index vectors keep the memory they have.
  _count = _first_open = 0;
  _vertices.clear(), _masks.clear();
}

// The piece's own program wins. Otherwise color times tint decides: a brightest value of 1 with a
// tint of 1.2 gives 1.2 and takes the bright program, while 1 times 1 stays below the limit
// despite small rounding errors.
const GlProgram* DrawList::_program_for(const Piece& piece) {
  if (piece.program) return piece.program;
  const float tint = std::max({piece.tint.r, piece.tint.g, piece.tint.b});
  if (piece.part->brightest * tint > OVER_WHITE) return GlProgram::bright();
  return piece.part->page == MeshPart::FLAT && !piece.part->texture ? GlProgram::flat() : GlProgram::plain();
}

void DrawList::add(const Piece& piece) {
  const MeshPart& part = *piece.part;
  const Rect bounds = piece.place.bounds(part.bounds);
  if (piece.room.empty() || !bounds.overlaps(piece.room)) return;
  // The Look holds all that would need another GL state. Two pieces can share a call when their
  // Looks are equal, so a new kind of state must go in here too.
  Look look{.program = _program_for(piece), .texture = part.texture, .page = part.page, .mask = piece.mask};
  look.material = piece.program ? piece.material : nullptr;
  look.blend = piece.blend != Blend::normal ? piece.blend : part.blend;
  look.exact = piece.exact;
  // With 2 texels and a scale of 1 the ratio is 2, so mipmaps are used; at a scale of 2 it is 1
  // and the sharp sampler stays. The smaller scale of the two axes decides.
  look.small = part.texture && part.texels / std::min(piece.mesh->scale.x, piece.mesh->scale.y) > MUCH_SMALLER;
  // Blending is switched off for solid calls, so a single translucent source is enough to rule it
  // out: tint, part, texture, mask, material or a light blend.
  look.solid = !look.material && !is_light(look.blend) && look.mask < 0 && piece.tint.a >= 1 && part.solid &&
               (!part.texture || GlTextures::is_solid(*part.texture));
  // The room goes into the Look just when it really cuts the piece. Pieces from different rooms
  // that fit inside them can thus still join. `_run` takes a right edge above 0 as the sign of a
  // box.
  if (!holds(piece.room, bounds)) {
    look.left = static_cast<int>(piece.room.left()), look.top = static_cast<int>(piece.room.top());
    look.right = static_cast<int>(piece.room.right()), look.bottom = static_cast<int>(piece.room.bottom());
  }
  const Rect all({}, _pixels);
  // When the list restarts below, the vertices of the dropped calls stay in the buffer, but no
  // index points to them any more.
  const bool one_quad = part.index_count == 6;
  if (look.solid && one_quad && holds(piece.room, all) && holds(bounds, all) && !DrawsHidden::on())
    _count = _first_open = 0;  // it hides all earlier calls

  // The extra pixel errs towards caution: a touch too many costs one more call, a missed one would
  // change the order of drawing.
  Call& call = _call_for(look, bounds.clipped(piece.room).grown(1));
  _add_indices(call, *piece.mesh, part, _add_vertices(*piece.mesh, part, piece.place, piece.tint));
  // Later pieces must not join a call up to this one, or they would already be in the screen copy
  // that it reads.
  if (look.program->reads_screen()) _first_open = _count;
}

// Returns the index by which pieces, and masks inside this one, refer to it. `above` is the index
// of the mask around it, below 0 for none.
int DrawList::add_mask(const Mesh& mesh, const Transform2D& place, int above) {
  Mask mask{above, {}, {}};
  for (const MeshPart& part : mesh.parts) {
    const Rect bounds = place.bounds(part.bounds);
    // The first part sets the bounds; merging it with an empty rectangle could pull in the origin.
    mask.bounds = mask.shapes.empty() ? bounds : mask.bounds.merged(bounds);
    mask.shapes.push_back({{.program = GlProgram::cover(), .texture = part.texture, .page = part.page}});
    _add_indices(mask.shapes.back(), mesh, part, _add_vertices(mesh, part, place, {1, 1, 1}));
  }
  mask.bounds = mask.bounds.clipped({{}, _pixels});
  // Rounded outwards to whole pixels: 10.4 to 20.2 becomes 10 to 21. The scissor box, which cuts
  // fractions off, then loses nothing, and the shift onto the sheet is whole as well.
  const Vec2 low{std::floor(mask.bounds.left()), std::floor(mask.bounds.top())};
  const Vec2 high{std::ceil(mask.bounds.right()), std::ceil(mask.bounds.bottom())};
  mask.bounds = {low, high - low};
  _masks.push_back(std::move(mask));
  return static_cast<int>(_masks.size()) - 1;
}

uint32_t DrawList::_add_vertices(const Mesh& mesh, const MeshPart& part, const Transform2D& place, Color tint) {
  const uint32_t first = static_cast<uint32_t>(_vertices.size());
  _vertices.resize(first + part.vertex_count);
  // Color is multiplied by alpha beforehand: a tint of (1, 0.5, 0) with alpha 0.5 becomes (0.5,
  // 0.25, 0, 0.5).
  const Color by{tint.r * tint.a, tint.g * tint.a, tint.b * tint.a, tint.a};
  const MeshVertex* from = &mesh.vertices[part.first_vertex];
  MeshVertex* to = &_vertices[first];
  for (uint32_t i = 0; i < part.vertex_count; ++i) {
    to[i] = from[i];
    to[i].position = place * from[i].position;
    to[i].color = from[i].color * by;
  }
  return first;
}

// Mesh indices count from the first vertex of their part: with `first_vertex` 40, index 2 becomes
// 42.
void DrawList::_add_indices(Call& call, const Mesh& mesh, const MeshPart& part, uint32_t first_vertex) {
  const size_t at = call.indices.size();
  call.indices.resize(at + part.index_count);
  for (uint32_t i = 0; i < part.index_count; ++i)
    call.indices[at + i] = first_vertex + mesh.indices[part.first_index + i];
}

// Searches from the newest call backwards for one with the same Look. It must stop at a different
// call that touches the bounds, because joining anything earlier would put the piece beneath it.
// Overlap within the joined call does no harm, as triangles are drawn in index order. Pieces with
// a material get a call of their own.
DrawList::Call& DrawList::_call_for(const Look& look, const Rect& bounds) {
  for (size_t i = _count, tries = 0; !look.material && i > _first_open && tries < LOOK_BACK; --i, ++tries) {
    Call& earlier = _calls[i - 1];
    if (earlier.look == look) {
      earlier.cells.add(bounds);
      return earlier;
    }
    if (earlier.cells.touches(bounds)) break;
  }
  if (_count == _calls.size()) _calls.emplace_back();
  Call& call = _calls[_count++];
  call.look = look, call.cells = Cells(_pixels), call.indices.clear();
  call.cells.add(bounds);
  return call;
}

// ---- Drawing it ----

void DrawList::upload(Atlas& atlas) {
  while (static_cast<int>(_pages.size()) < atlas.pages())
    _pages.push_back(GlTextures::make(Atlas::SIDE, Atlas::SIDE, false));
  // This comes before the early return, so the pages are brought up to date even in a frame
  // without vertices.
  for (const Atlas::Upload& part : atlas.take_uploads()) {
    glBindTexture(GL_TEXTURE_2D, _pages[part.page]);
    glTexSubImage2D(GL_TEXTURE_2D, 0, part.x, part.y, part.width, part.height, GL_RGBA, GL_UNSIGNED_BYTE,
                    part.rgba.data());
  }
  if (_vertices.empty()) return;  // a browser would fill an empty buffer with all of the program's memory
  _indices.clear();
  const auto gather = [&](Call& call) {
    // The result is dropped; asking here means that GlTextures has met each texture the Looks name
    // before the first draw.
    _texture(call.look);
    call.first_index = _indices.size();
    _indices.insert(_indices.end(), call.indices.begin(), call.indices.end());
  };
  for (size_t i = 0; i < _count; ++i) gather(_calls[i]);
  for (Mask& mask : _masks)
    for (Call& shape : mask.shapes) gather(shape);

  // The vertex array has to be bound first: it remembers the index buffer and the attributes, so
  // drawing later needs no more than this one binding.
  glBindVertexArray(_vertex_array);
  glBindBuffer(GL_ARRAY_BUFFER, _vertex_buffer);
  glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(_vertices.size() * sizeof(MeshVertex)), _vertices.data(),
               GL_STREAM_DRAW);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _index_buffer);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(_indices.size() * 4), _indices.data(), GL_STREAM_DRAW);
  const auto attribute = [](int number, int size, size_t offset) {
    glEnableVertexAttribArray(number);
    glVertexAttribPointer(number, size, GL_FLOAT, false, sizeof(MeshVertex), reinterpret_cast<const void*>(offset));
  };
  // Floats in MeshVertex: three from byte 0, two from byte 12, four from byte 20. A change to that
  // struct has to be repeated here.
  attribute(0, 3, 0), attribute(1, 2, 12), attribute(2, 4, 20);
  glBindVertexArray(0);
  // The masks need the buffers filled above, and `run` needs the finished sheet.
  if (!_masks.empty()) _place_masks(), _draw_masks();
}

unsigned DrawList::_texture(const Look& look) const {
  if (look.texture) return GlTextures::of(*look.texture);
  return look.page < 0 ? _white : _pages[look.page];
}

int DrawList::run(const Target& target, const Rect& region, const Clock& clock) {
  int drawn = 0;
  glBindVertexArray(_vertex_array);
  glEnable(GL_SCISSOR_TEST);
  // Drawing the masks leaves the size of the sheet here, so it is set back to the frame's.
  _on = _pixels;
  for (size_t i = 0; i < _count; ++i) {
    const Call& call = _calls[i];
    if (!call.cells.touches(region)) continue;
    // Copied right before the call, so that the copy holds all that was drawn before it.
    if (call.look.program->reads_screen()) _copy_screen(target);
    drawn += _run(call, region, &clock);
  }
  // A sampler left on unit 0 would overrule the filters of whatever is drawn there next.
  glDisable(GL_SCISSOR_TEST), glDisable(GL_BLEND);
  glBindSampler(0, 0), glBindVertexArray(0);
  return drawn;
}

// Returns false when nothing was drawn: the cut is empty, or the program has no version for masks.
// `clock` may be null just for calls without a material.
bool DrawList::_run(const Call& call, const Rect& region, const Clock* clock) {
  const Look& look = call.look;
  const Rect box(float(look.left), float(look.top), float(look.right - look.left), float(look.bottom - look.top));
  const Rect cut = look.right > 0 ? region.clipped(box) : region;
  if (cut.empty()) return false;
  scissor(cut);
  if (look.solid) {
    glDisable(GL_BLEND);
  } else {
    glEnable(GL_BLEND);
    GlProgram::set_blend(look.blend);
  }
  const GlProgram* program = look.mask < 0 ? look.program : look.program->cut_version();
  if (!program) return false;
  program->use();
  glUniform2f(program->location("pixels"), _on.x, _on.y);
  // The time is asked for `look.program`, not its cut version, so a piece keeps its time whether
  // it is masked or not.
  if (look.material) program->apply(*look.material), program->set_time((*clock)(*look.program));
  if (look.mask >= 0) {
    const Vec2 shift = _masks[look.mask].shift;
    glUniform2f(program->location("cut_shift"), shift.x, shift.y);
    glActiveTexture(GL_TEXTURE0 + GlProgram::CUT_UNIT);
    glBindTexture(GL_TEXTURE_2D, GlTextures::of(*_sheet));
  }
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, _texture(look));
  glBindSampler(0, look.exact ? _exact : look.small ? _smooth : _sharp);
  // The offset is in bytes, four for each index.
  glDrawElements(GL_TRIANGLES, static_cast<int>(call.indices.size()), GL_UNSIGNED_INT,
                 reinterpret_cast<const void*>(call.first_index * 4));
  return true;
}

// Places the masks in rows on the sheet, from the left. The sheet grows in steps to what the largest frame needs.
void DrawList::_place_masks() {
  constexpr float STEP = 100;  // software renderers recompile for sides that are powers of two
  Vec2 size = _sheet ? _sheet->size() : Vec2();
  size.x = std::max(size.x, _pixels.x);
  Vec2 at;
  float row = 0;
  for (Mask& mask : _masks) {
    // On a sheet 1920 wide, masks of 1000 and 700 share a row; one of 400 would end at 2100 and
    // starts the next, below the tallest so far. `row` must be added before it is reset.
    if (at.x + mask.bounds.size.x > size.x) at = {0, at.y + row}, row = 0;
    mask.shift = at - mask.bounds.position;
    at.x += mask.bounds.size.x, row = std::max(row, mask.bounds.size.y);
  }
  // Rows that end at 230 give a height of 300. A later frame that needs less keeps the larger
  // sheet.
  size.y = std::max(size.y, std::ceil((at.y + row) / STEP) * STEP);
  if (!_sheet) _sheet = std::make_unique<Target>(size, false, 0);
  _sheet->reshape(size, false, 0);
}

// Draws each mask into a channel of its own, and the masks around it into the others: clipped items show where all of
// them overlap.
void DrawList::_draw_masks() {
  constexpr size_t CHANNELS = 4;
  _sheet->begin(false);
  _on = _sheet->size();
  glBindVertexArray(_vertex_array);
  glEnable(GL_SCISSOR_TEST);
  for (const Mask& mask : _masks) {
    // The mask itself and up to three around it, from the inside out, one for each color channel.
    std::vector<const Mask*> chain{&mask};
    while (chain.back()->above >= 0 && chain.size() < CHANNELS) chain.push_back(&_masks[chain.back()->above]);
    const Rect place = mask.bounds.moved(mask.shift);
    scissor(place);
    // Channels without a mask start at 1, as if fully covered. A mask with one around it clears to
    // (0, 0, 1, 1), and the shapes then fill the first two.
    const auto free_channel = [&](size_t i) { return i < chain.size() ? 0.0f : 1.0f; };
    glClearColor(free_channel(0), free_channel(1), free_channel(2), free_channel(3));
    glClear(GL_COLOR_BUFFER_BIT);
    for (size_t i = 0; i < chain.size(); ++i) {
      glColorMask(i == 0, i == 1, i == 2, i == 3);
      for (const Call& shape : chain[i]->shapes) {
        // The masks around it are drawn with this mask's shift, not their own, so that they line
        // up with it in its place on the sheet. A uniform stays with its program, hence the reset
        // to 0 afterwards.
        shape.look.program->use();
        glUniform2f(shape.look.program->location("shift"), mask.shift.x, mask.shift.y);
        _run(shape, place, nullptr);
        glUniform2f(shape.look.program->location("shift"), 0, 0);
      }
    }
    // `glClear` obeys the color mask too; without this the next mask's clear would spare some
    // channels.
    glColorMask(true, true, true, true);
  }
  glDisable(GL_SCISSOR_TEST), glBindVertexArray(0);
  _sheet->finish();
}

// Makes the copy anew when the size differs. The filters set here count because `run` binds its
// samplers to unit 0, not to the unit of the copy.
void DrawList::fit_copy(Vec2 pixels) {
  if (_copy_size == pixels) return;
  glDeleteTextures(1, &_copy);
  _copy = GlTextures::make(static_cast<int>(pixels.x), static_cast<int>(pixels.y), false);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);  // cheaper, and nobody sees it
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
  _copy_size = pixels;
}

// The copy stays bound to its own unit, where the program of the following call reads it.
void DrawList::_copy_screen(const Target& target) {
  fit_copy(_pixels);
  glActiveTexture(GL_TEXTURE0 + GlProgram::SCREEN_UNIT);
  glBindTexture(GL_TEXTURE_2D, _copy);
  target.bind_for_reading();
  glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 0, 0, static_cast<int>(_pixels.x), static_cast<int>(_pixels.y));
  glActiveTexture(GL_TEXTURE0);
}

}  // namespace qm
