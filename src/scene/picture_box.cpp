/*
 * Draws a texture into a control's box: stretched to fill it, cropped to cover it, or scaled whole
 * to fit. The setters ask for a redraw, except that switching the counted size only reports
 * changed needs, as a new texture does too while its size counts.
 */
#include <algorithm>

#include "scene/widgets.h"

namespace qm {

PictureBox::PictureBox(TextureRef texture, Mode mode) : _texture(std::move(texture)), _mode(mode) {
  kind = "PictureBox";
  pointer = Pointer::pass;
}

void PictureBox::set_texture(TextureRef texture) {
  if (texture == _texture) return;
  _texture = std::move(texture);
  redraw();
  if (_counts_size) needs_changed();
}
void PictureBox::set_mode(Mode mode) { _mode = mode, redraw(); }
void PictureBox::set_flipped(bool on) { _flipped = on, redraw(); }
void PictureBox::set_counts_size(bool on) { _counts_size = on, needs_changed(); }

float PictureBox::content_width() const { return _counts_size && _texture ? _texture->width() : 0; }
float PictureBox::content_height(float) const { return _counts_size && _texture ? _texture->height() : 0; }

void PictureBox::draw(Canvas& canvas) {
  if (!_texture || _texture->size().x <= 0 || _texture->size().y <= 0 || size().x <= 0 || size().y <= 0) return;
  // Maps x to width - x, so the mirrored picture stays in its box.
  if (_flipped) canvas.transform({{-1, 0}, {0, 1}, {size().x, 0}});
  const Vec2 picture = _texture->size(), scales = size() / picture;
  if (_mode == Mode::stretch) return canvas.picture(_texture, {{}, size()});
  if (_mode == Mode::cover) {
    // A 200 by 100 picture in a 100 by 100 box has scales 0.5 and 1, so its middle 100 by 100
    // pixels are seen.
    const Vec2 seen = size() / std::max(scales.x, scales.y);
    return canvas.picture_part(_texture, {{}, size()}, {(picture - seen) * 0.5f, seen});
  }
  const Vec2 fitted = picture * std::min(scales.x, scales.y);
  canvas.picture(_texture, {_mode == Mode::keep_centered ? (size() - fitted) * 0.5f : Vec2{}, fitted});
}

}  // namespace qm
