/*
 * Gives a control its rectangle, its transform and its look. A free control gets its rectangle
 * from anchors and offsets against the size around it; a container places its own children through
 * place(). Minimum sizes are cached; a change of needs empties the caches up the chain of
 * containers and asks for a layout, and _settle_now() then does the pending work of one control.
 * Look items come from the control's overrides, then from the nearest theme at or above it. Styles
 * handed out are remembered with their version, so that a later edit of one refreshes the control.
 */
#include "scene/control.h"

#include <algorithm>
#include <variant>

#include "scene/stage_impl.h"

namespace qm {

// The values that override the theme's for one control. Few controls have more than three, so a list will do.
struct Control::Overrides {
  // Wrapped so that the variant can tell it from a plain float: std::get and
  // std::holds_alternative pick by type, and one item name may carry both a number and a font
  // size.
  struct FontSize {
    float value;
  };
  using Value = std::variant<StyleRef, Color, float, FontRef, FontSize>;
  // Holds at most one entry for each pair of name and type.
  std::vector<std::pair<std::string, Value>> list;
};

namespace {

const Transform2D IDENTITY;

// Scale and rotation about a point.
Transform2D turned_about(Vec2 pivot, Vec2 scale, float rotation) {
  if (scale == Vec2{1, 1} && rotation == 0) return IDENTITY;
  // Applied from right to left: the pivot goes to the origin, then scale, rotation, and back. The
  // pivot itself therefore stays where it was.
  return Transform2D::moved(pivot) * Transform2D::rotated(rotation) * Transform2D::scaled(scale) *
         Transform2D::moved(-pivot);
}

// Start of a control that needs more room than its anchors give: it grows toward its start, its end or both.
float grown_start(float start, float length, float needed, Grow grow) {
  if (needed <= length || grow == Grow::end) return start;
  // With start 10, length 60 and needed 100, growing toward the begin gives -30 and growing both
  // ways gives -10; Grow::end has already returned 10.
  return start - (needed - length) * (grow == Grow::begin ? 1.0f : 0.5f);
}

float start_in(float start, float room, float length, Fit fit) {
  // A length larger than the room is not cut: room 50 and length 80 start 15 before the room when
  // centered, 30 before it at the end. Fit::fill starts where Fit::begin does.
  if (fit == Fit::center) return start + (room - length) / 2;
  return fit == Fit::end ? start + room - length : start;
}

}  // namespace

Control::Control() { _role = Role::control; }
// Defined here because Overrides is complete only in this file, and the owning pointer needs the
// complete type to delete it.
Control::~Control() = default;

// Place

void Control::set_anchors(float left, float top, float right, float bottom) {
  _anchors = {left, top, right, bottom};
  _follow();
}

void Control::set_offsets(float left, float top, float right, float bottom) {
  _offsets = {left, top, right, bottom};
  _follow();
}

void Control::cover(const Sides& margin) {
  _anchors = {0, 0, 1, 1};
  // The right and bottom offsets count from the far edges, so an inset is negative there. In a
  // parent 200 wide, margins of 10 give left 10 and width 200 - 10 - 10 = 180.
  set_offsets(margin.left, margin.top, -margin.right, -margin.bottom);
}

void Control::pin(Vec2 anchor, const Rect& from_anchor) {
  // With both anchors of an axis equal, the parent's size cancels out of the length: the control
  // keeps its size and only moves when the parent is resized.
  _anchors = {anchor.x, anchor.y, anchor.x, anchor.y};
  set_offsets(from_anchor.left(), from_anchor.top(), from_anchor.right(), from_anchor.bottom());
}

void Control::center_in_parent(Vec2 size) {
  // Set before pin(), which computes the rectangle at once: if the minimum exceeds the size, the
  // excess is split over both sides and the middle stays put.
  _grow_x = _grow_y = Grow::both;
  pin({0.5f, 0.5f}, {size * -0.5f, size});
}

void Control::set_position(Vec2 position) {
  const Vec2 by = position - _position;
  if (!_in_container()) {
    // Both edges shift by the same amount, so the next _follow() arrives at this position with the
    // size unchanged. In a container the offsets have no say, and the position lasts until the
    // container places the child again.
    _offsets.left += by.x, _offsets.right += by.x;
    _offsets.top += by.y, _offsets.bottom += by.y;
  }
  _set_rect({position, _size});
}

void Control::move_under(Node& new_parent) {
  if (!parent()) return;
  // Must be read before detach(), while the old ancestors still count. It is the layout place,
  // without any display offset.
  const Vec2 place = global_layout_transform().origin;
  new_parent.adopt(detach());
  // The global transform is the ancestors' times its own, so multiplying by the inverse of its own
  // leaves the new ancestors' part.
  const Transform2D own = _layout_transform(), above = global_layout_transform() * own.inverse();
  // The origin of its own transform is the position plus a shift from turning about the pivot.
  // With position 10, shift 5 and a target of 40 in the new parent, the new position is 10 + 40 -
  // 15 = 35, which puts the origin at 40.
  set_position(_position + above.inverse() * place - own.origin);
}

void Control::set_size(Vec2 size) {
  if (_in_container()) return _set_rect({_position, size});
  const Vec2 room = parent_size();
  // Solves the width formula of _follow() for the right offset. In a room of 200 with anchors 0
  // and 1 and left offset 10, a width of 50 gives 10 + 50 - 200 = -140. _follow() may still
  // enlarge the result to the minimum.
  _offsets.right = _offsets.left + size.x + (_anchors.left - _anchors.right) * room.x;
  _offsets.bottom = _offsets.top + size.y + (_anchors.top - _anchors.bottom) * room.y;
  _follow();
}

void Control::set_grow(Grow horizontal, Grow vertical) {
  _grow_x = horizontal, _grow_y = vertical;
  // Unlike anchors and offsets, this takes effect only at the next layout.
  _follow_needed = true;
  _ask_layout();
}

// Only the direct parent counts: a plain node between a container and a control makes the control
// follow its anchors.
bool Control::_in_container() const {
  const Control* above = parent() ? parent()->as_control() : nullptr;
  return above && !_screen_placed && above->is_container();
}

Vec2 Control::parent_size() const {
  if (!_screen_placed)
    for (const Node* node = parent(); node; node = node->parent()) {
      // Plain nodes on the way up have no size and are passed over.
      if (const Control* control = node->as_control()) return control->_size;
      if (node->_role == Role::viewport) return {};
    }
  // The topmost control: the root of the stage, or of the viewport around this control.
  const Control* top = nullptr;
  // Goes on to the top and keeps the last control found. Without one the size is empty, and the
  // offsets alone make the rectangle.
  for (const Node* node = parent(); node && node->_role != Role::viewport; node = node->parent())
    if (const Control* control = node->as_control()) top = control;
  return top ? top->_size : Vec2{};
}

void Control::_follow() {
  _follow_needed = false;
  // The container decides the rectangle, so here only the flag is cleared.
  if (_in_container()) return;
  const Vec2 room = parent_size();
  const float left = _anchors.left * room.x + _offsets.left, top = _anchors.top * room.y + _offsets.top;
  const float width = _anchors.right * room.x + _offsets.right - left;
  const float height = _anchors.bottom * room.y + _offsets.bottom - top;
  // The width must be final first, since the least height may depend on it.
  const float wide = std::max(width, minimum_width()), high = std::max(height, minimum_height(wide));
  // In a room of 200 with both anchors at 0.5 and offsets -20 and 20, left is 80 and width 40. A
  // minimum width of 60 with Grow::both gives start 70 and width 60.
  _set_rect({grown_start(left, width, wide, _grow_x), grown_start(top, height, high, _grow_y), wide, high});
}

void Control::_follow_children(const Node& node) {
  // Handlers of on_resized run inside this loop. Going by index and reading the size anew keeps
  // the loop valid if one of them appends a child.
  for (size_t i = 0; i < node._children.size(); ++i) {
    Node& child = *node._children[i];
    if (Control* control = child.as_control())
      control->_follow();
    else if (child._role == Role::plain)
      _follow_children(child);
  }
}

void Control::_set_rect(const Rect& rect) {
  // Compared before the new values are stored. A mere move needs no redraw and leaves the children
  // alone, as their positions are relative to this control.
  const bool moved = rect.position != _position, sized = rect.size != _size;
  _position = rect.position;
  _size = rect.size;
  if (sized) {
    redraw();
    if (is_container()) ask_arrange();
    _follow_children(*this);  // children of containers are placed by them later
    // Runs after the free children have followed, so resized() and the listeners find those at
    // their new places. Children of a container still wait for arrange().
    resized();
    on_resized.emit();
  }
  if (moved) on_moved.emit();
}

// Needs

void Control::set_minimum(Vec2 size) {
  if (size == _custom_minimum) return;
  _custom_minimum = size;
  needs_changed();
}

float Control::minimum_width() const {
  // A negative value means not yet known; _forget_needs() must run whenever content_width() could
  // answer differently.
  if (_least_width < 0) _least_width = std::max(_custom_minimum.x, content_width());
  return _least_width;
}

float Control::minimum_height(float width) const {
  // Only the last width asked for is remembered, so asking for two widths in turn computes the
  // height each time.
  if (_least_height < 0 || _height_for != width) {
    _least_height = std::max(_custom_minimum.y, content_height(width));
    _height_for = width;
  }
  return _least_height;
}

Vec2 Control::minimum_size() const {
  const float width = minimum_width();
  // A control wider than its minimum is measured at its present width, where wrapped content may
  // need less height.
  return {width, minimum_height(std::max(width, _size.x))};
}

void Control::needs_changed() {
  Control* control = this;
  while (true) {
    control->_forget_needs();
    control->_follow_needed = true;
    if (control->is_container()) control->_arrange_needed = true;
    if (control->on_needs_changed.connected()) scene_detail::tell_needs(*control);
    // A container's minimum comes from its children, so the walk climbs as long as each parent is
    // a container. The first control placed by its anchors is still marked, but nothing above it
    // is sized by it.
    if (!control->_in_container()) break;
    // _in_container() has just shown that the parent is a control, so the cast holds.
    control = static_cast<Control*>(control->parent());
  }
  _ask_layout();
  control->_ask_layout();  // during a layout, only one of the two may have its ancestors marked
}

Control& Control::expand(bool x, bool y) {
  _expand_x = x, _expand_y = y;
  _wishes_changed();
  return *this;
}

Control& Control::fit(Fit x, Fit y) {
  _fit_x = x, _fit_y = y;
  _wishes_changed();
  return *this;
}

Control& Control::set_stretch(float share) {
  _stretch = share;
  _wishes_changed();
  return *this;
}

void Control::_wishes_changed() {
  // Expanding, fit and stretch are read by containers only; _follow() does not use them.
  if (_in_container()) needs_changed();
}

void Control::ask_arrange() {
  _arrange_needed = true;
  _ask_layout();
}

// Direct children only, in order. Controls below a plain node are not found, and screen-placed
// ones are left to their anchors.
std::vector<Control*> Control::shown_children() const {
  std::vector<Control*> shown;
  shown.reserve(children().size());
  for (const auto& child : children())
    if (Control* control = child->as_control(); control && control->_visible && !control->_screen_placed)
      shown.push_back(control);
  return shown;
}

void Control::place(Control& child, const Rect& room) {
  // Width comes before height, because the least height is asked for that width. In a room of 100
  // by 50, a child with least size 40 by 20, centered across and filling downward, gets x 30,
  // width 40 and height 50.
  const float width = width_in(child, room.size.x), least = child.minimum_height(width);
  const float height = child._fit_y == Fit::fill ? std::max(room.size.y, least) : least;
  child._follow_needed = false;
  child._set_rect({start_in(room.left(), room.size.x, width, child._fit_x),
                   start_in(room.top(), room.size.y, height, child._fit_y), width, height});
}

float Control::width_in(const Control& child, float room) {
  const float least = child.minimum_width();
  return child._fit_x == Fit::fill ? std::max(room, least) : least;
}

void Control::_settle_now() {
  // Comes first because following may resize a container, which sets _arrange_needed; the same
  // call then arranges it.
  if (_follow_needed) _follow();
  if (!_arrange_needed) return;
  // Cleared before arrange(), so that a request made while arranging is kept for another turn.
  _arrange_needed = false;
  if (!is_container()) return;
  arrange();
  if (Stage::Impl* stage = scene_detail::stage()) ++stage->layouts;
}

// Transform

void Control::set_scale(Vec2 scale) { _scale = scale; }
// Scale, rotation and pivot ask for no layout: they enter only when a transform is built.
void Control::set_rotation(float radians) { _rotation = radians; }
void Control::set_pivot(Vec2 pixels) { _pivot = pixels; }

// Made on first use; until then transform() is just the layout transform. The reference is good
// until clear_display().
DisplayOffset& Control::display() {
  if (!_display) _display = std::make_unique<DisplayOffset>();
  return *_display;
}
void Control::clear_display() { _display.reset(); }

void Control::set_screen_placed(bool on) {
  if (on == _screen_placed) return;
  _screen_placed = on;
  // Asks the parent directly, since _in_container() is already false when the flag has just been
  // turned on. The container has gained or lost a child in its layout either way.
  if (Control* above = parent() ? parent()->as_control() : nullptr; above && above->is_container())
    above->needs_changed();
  _follow();
}

Transform2D Control::_layout_transform() const {
  Transform2D own = turned_about(_pivot, _scale, _rotation);
  // Added last, so the control's own scale and rotation do not act on its position.
  own.origin += _position;
  return own;
}

Transform2D Control::transform() const {
  if (!_display) return _layout_transform();
  const DisplayOffset& shown = *_display;
  // The display turn goes around the control's own. Its pivot is a share of the size, while _pivot
  // is in pixels: a share of 0.5 by 0.5 on 80 by 40 means the point 40, 20.
  Transform2D own =
      turned_about(shown.pivot * _size, shown.scale, shown.rotation) * turned_about(_pivot, _scale, _rotation);
  if (shown.matrix != IDENTITY) own = own * shown.matrix;
  // Nothing is written back to _position, so layout does not notice the display offset. A share of
  // 0.5 on a width of 80 moves it 40 pixels.
  own.origin += _position + shown.pixels + shown.share * _size;
  return own;
}

// Joins the transforms from this control upward, each ancestor's on the left. The walk ends below
// a viewport, or with a screen-placed control, whose own transform still counts.
template <class Own>
Transform2D Control::_up_to_stage(const Own& own) const {
  Transform2D all = own(*this);
  if (_screen_placed) return all;
  for (const Node* node = parent(); node && node->_role != Role::viewport; node = node->parent())
    if (const Control* control = node->as_control()) {
      all = own(*control) * all;
      if (control->_screen_placed) break;
    }
  return all;
}

Transform2D Control::global_transform() const {
  return _up_to_stage([](const Control& control) { return control.transform(); });
}
Transform2D Control::global_layout_transform() const {
  return _up_to_stage([](const Control& control) { return control._layout_transform(); });
}
Rect Control::global_rect() const { return global_transform().bounds({{}, _size}); }

// Showing

void Control::set_visible(bool on) {
  if (on == _visible) return;
  _visible = on;
  if (in_tree()) {
    scene_detail::tree_changed();
    if (Stage::Impl* stage = scene_detail::stage(); stage && !on) scene_detail::control_gone(stage->stage, *this);
  }
  if (_in_container()) {
    _follow_needed = true;
    // The control's own needs are unchanged, but the container's now include or leave out this
    // child, so the parent is told.
    static_cast<Control*>(parent())->needs_changed();
  }
  on_visibility_changed.emit();
}

bool Control::shown() const { return scene_detail::shown(this); }

void Control::set_layer(int layer, bool absolute) { _layer = layer, _layer_absolute = absolute; }

int Control::total_layer() const {
  int total = 0;
  for (const Node* node = this; node; node = node->parent())
    if (const Control* control = node->as_control()) {
      // Added before the test, so an absolute layer still counts itself: layer 2 below an absolute
      // 10 gives 12, whatever lies above.
      total += control->_layer;
      if (control->_layer_absolute || control->_screen_placed) break;
    }
  return total;
}

void Control::redraw() { _draw_needed = true; }

void Control::set_pointer_below(Pointer mode) {
  pointer = mode;
  // Done once: controls added later keep their own mode.
  each_below([mode](Node& node) {
    if (Control* control = node.as_control()) control->pointer = mode;
  });
}

// Look

void Control::set_theme(ThemeRef theme) {
  _theme = std::move(theme);
  // Controls below may take their theme from this one, so their look changes too.
  _look_changed(true);
}

void Control::set_variation(std::string name) {
  if (name == _variation) return;
  _variation = std::move(name);
  _look_changed(false);
}

void Control::_look_changed(bool below) {
  // Dropped first, so that styles are noted again with their present versions; the old entries
  // would make _check_styles() report the same change again.
  _used_styles.clear();
  redraw();
  look_changed();
  needs_changed();
  if (below)
    each_below([](Node& node) {
      // each_below does the walking, so the call for one control must not start another walk.
      if (Control* control = node.as_control()) control->_look_changed(false);
    });
}

void Control::_check_styles() {
  for (const Used& used : _used_styles)
    if (used.version != used.style->version) return _look_changed(false);
}

template <class T>
void Control::_override(std::string_view item, T value) {
  if (!_overrides) _overrides = std::make_unique<Overrides>();
  for (auto& [name, old] : _overrides->list)
    if (name == item && std::holds_alternative<T>(old)) {
      // FontSize has no ==, so it skips this test; override_font_size() compares for itself. For
      // the other types an equal value causes no new layout.
      if constexpr (requires { value == value; })
        if (std::get<T>(old) == value) return;
      old = std::move(value);
      return _look_changed(false);
    }
  _overrides->list.emplace_back(std::string(item), std::move(value));
  _look_changed(false);
}

// A name found with another type does not end the search. The result points into the list, so it
// must be used before the overrides change.
template <class T>
const T* Control::_overridden(std::string_view item) const {
  if (_overrides)
    for (const auto& [name, value] : _overrides->list)
      if (name == item)
        if (const T* typed = std::get_if<T>(&value)) return typed;
  return nullptr;
}

void Control::override_style(std::string_view item, StyleRef style) { _override(item, std::move(style)); }
void Control::override_color(std::string_view item, Color color) { _override(item, color); }
void Control::override_number(std::string_view item, float number) { _override(item, number); }
void Control::override_font(std::string_view item, FontRef font) { _override(item, std::move(font)); }
void Control::override_font_size(std::string_view item, float size) {
  if (const auto* old = _overridden<Overrides::FontSize>(item); old && old->value == size) return;
  _override(item, Overrides::FontSize{size});
}

void Control::remove_override(std::string_view item) {
  // Also covers a control that has no list yet.
  if (!has_override(item)) return;
  // Removes the name in all its types, a number and a font size alike.
  std::erase_if(_overrides->list, [&](const auto& entry) { return entry.first == item; });
  _look_changed(false);
}

bool Control::has_override(std::string_view item) const {
  return _overrides && std::any_of(_overrides->list.begin(), _overrides->list.end(),
                                   [&](const auto& entry) { return entry.first == item; });
}

const Theme* Control::_nearest_theme() const {
  // Starts with the control itself and, unlike parent_size(), goes on through viewports.
  for (const Node* node = this; node; node = node->parent())
    if (const Control* control = node->as_control(); control && control->_theme) return control->_theme.get();
  return nullptr;
}

// The variation's answer, else the kind's: a variation need not be declared in the theme to derive from its kind.
template <class Ask>
auto Control::_from_theme(const Ask& ask) const {
  const Theme* theme = _nearest_theme();
  // decltype does not evaluate its operand, so a null theme is not touched here. Without a theme
  // this empty value is the answer.
  decltype(ask(*theme, kind)) found{};
  if (theme && !_variation.empty()) found = ask(*theme, _variation);
  if (theme && !found) found = ask(*theme, kind);
  return found;
}

StyleRef Control::theme_style(std::string_view item) const {
  // An override goes through _use() as well, so later edits of that style are noticed too.
  if (const StyleRef* own = _overridden<StyleRef>(item)) return _use(*own);
  return _use(_from_theme([&](const Theme& theme, const std::string& of) { return theme.style(of, item); }));
}

// Leaves out this control's overrides and variation, which belong to its own kind.
StyleRef Control::theme_style_of(std::string_view other_kind, std::string_view item) const {
  const Theme* theme = _nearest_theme();
  return _use(theme ? theme->style(other_kind, item) : nullptr);
}

StyleRef Control::_use(StyleRef style) const {
  static const StyleRef EMPTY = std::make_shared<EmptyStyle>();
  if (!style) return EMPTY;
  // Each style is listed once, with the version from its first use since the last look change, so
  // an edit after that use shows up as a difference.
  if (std::none_of(_used_styles.begin(), _used_styles.end(), [&](const Used& used) { return used.style == style; }))
    _used_styles.push_back({style, style->version});
  return style;
}

Color Control::theme_color(std::string_view item, Color fallback) const {
  if (const Color* own = _overridden<Color>(item)) return *own;
  return _from_theme([&](const Theme& theme, const std::string& of) { return theme.color(of, item); })
      .value_or(fallback);
}

float Control::theme_number(std::string_view item, float fallback) const {
  if (const float* own = _overridden<float>(item)) return *own;
  return _from_theme([&](const Theme& theme, const std::string& of) { return theme.number(of, item); })
      .value_or(fallback);
}

TextureRef Control::theme_icon(std::string_view item) const {
  return _from_theme([&](const Theme& theme, const std::string& of) { return theme.icon(of, item); });
}

FontRef Control::theme_font(std::string_view item) const {
  if (const FontRef* own = _overridden<FontRef>(item)) return *own;
  FontRef font = _from_theme([&](const Theme& theme, const std::string& of) { return theme.font(of, item); });
  // A theme without this font, or no theme at all, leads to the default font.
  return font ? font : Font::default_font();
}

float Control::theme_font_size(std::string_view item) const {
  if (const auto* own = _overridden<Overrides::FontSize>(item)) return own->value;
  const Theme* theme = _nearest_theme();
  // With no theme above, the size is the one a newly made Theme starts with.
  if (!theme) return Theme().default_font_size;
  return theme->font_size(_variation.empty() ? kind : _variation, item).value_or(theme->default_font_size);
}

TextStyle Control::theme_text(std::string_view color_item) const {
  TextStyle style;
  style.font = theme_font();
  style.size = theme_font_size();
  style.color = theme_color(color_item);
  // The theme item counts both sides of a stroke, the text style takes half: an outline_size of 4
  // becomes 2. The shadow outline is halved likewise.
  style.outline = theme_number("outline_size") / 2;
  style.outline_color = theme_color("outline_color", {0, 0, 0});
  // Without a theme color the shadow is fully transparent, so the offsets of 1 below show only
  // once a color is set.
  style.shadow_color = theme_color("shadow_color", {0, 0, 0, 0});
  style.shadow_offset = {theme_number("shadow_offset_x", 1), theme_number("shadow_offset_y", 1)};
  style.shadow_outline = theme_number("shadow_outline_size") / 2;
  return style;
}

}  // namespace qm
