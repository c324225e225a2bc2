// A node with a rectangle on the screen. Anchors and offsets set the rectangle at once; a container sets it when the
// frame is laid out (until then the size is 0). A control is never smaller than its minimum size. The display offset
// comes on top of the layout; containers neither see nor reset it. Sizes are in interface units: the reference screen
// is 1920 x 1080.
#pragma once

#include <any>
#include <functional>
#include <limits>
#include <memory>
#include <string>
#include <string_view>

#include "base/color.h"
#include "base/geometry.h"
#include "scene/canvas.h"
#include "scene/input.h"
#include "scene/node.h"
#include "scene/theme.h"

namespace qm {

enum class Grow { begin, end, both };         // where a control grows when it needs more than its anchors give
enum class Fit { fill, begin, center, end };  // its place in the room a container gives it
enum class Pointer { stop, pass, ignore };    // takes the pointer, hands it on as well, is no target
enum class FocusMode { none, click, all };
enum class Cursor { arrow, hand, drag, text, forbidden };
enum class Clip { none, rect, drawn, drawn_hidden };  // clips children to the box, or to what it drew (shown or not)
enum class Edge { left, top, right, bottom };

// How a control is drawn, apart from its place in the layout. Shakes, lifts and slides set `pixels`; layout documents
// and card moments set `share` (of the control's size), so the two never overwrite each other.
struct DisplayOffset {
  Vec2 pixels, share;
  Vec2 scale{1, 1};
  float rotation = 0;
  Vec2 pivot{0.5f, 0.5f};    // share of its size
  Transform2D matrix;        // any other transform about the top left corner: leaning, squeezing
  bool moves_input = false;  // false: the pointer hits it at its place in the layout
  bool moves_all = false;    // `pixels` shift the finished frame as a whole: a shake that costs nothing
};

// Hooks of drag and drop, replaceable from outside. Positions are the control's own.
struct DragHooks {
  std::function<std::any(Vec2 at)> start;  // no value: no drag. It may call Stage::set_drag_preview.
  std::function<bool(Vec2 at, const std::any& data)> accepts;
  std::function<void(Vec2 at, const std::any& data)> drop;
};

class Control : public Node {
 public:
  Control();
  ~Control() override;

  // Place by anchors (0 to 1 of the parent) and offsets from them
  void set_anchors(float left, float top, float right, float bottom);
  void set_offsets(float left, float top, float right, float bottom);
  void cover(const Sides& margin = {});            // the whole parent
  void pin(Vec2 anchor, const Rect& from_anchor);  // all four anchors at one point of the parent
  void center_in_parent(Vec2 size);
  void set_position(Vec2 position);  // keeps the size and the anchors
  void set_size(Vec2 size);
  void move_under(Node& new_parent);  // as its last child, at the same place on the screen
  void set_rect(const Rect& rect) { set_position(rect.position), set_size(rect.size); }
  void set_grow(Grow horizontal, Grow vertical);
  const Sides& anchors() const { return _anchors; }
  const Sides& offsets() const { return _offsets; }

  Vec2 position() const { return _position; }
  Vec2 size() const { return _size; }
  Rect rect() const { return {_position, _size}; }

  // Minimum size. Widths are settled first and heights follow, so wrapped text needs no second pass. A control whose
  // minimum grows by itself (a longer text) gets its new size when the frame is laid out.
  void set_minimum(Vec2 size);  // at least this
  Vec2 custom_minimum() const { return _custom_minimum; }
  float minimum_width() const;  // of itself and its content
  float minimum_height(float width) const;
  Vec2 minimum_size() const;  // at its present width, or its least one
  void needs_changed();       // call it when the content needs more or less room

  // Wishes to its container
  Control& expand(bool x = true, bool y = true);  // takes room that is left over
  Control& fit(Fit x, Fit y);                     // its place in the room it gets; fill at first
  Control& set_stretch(float share);              // its share among those that expand; 1 at first
  bool expand_x() const { return _expand_x; }
  bool expand_y() const { return _expand_y; }
  float stretch() const { return _stretch; }

  // Transform that belongs to the layout: does not change the rectangle
  void set_scale(Vec2 scale);
  void set_rotation(float radians);
  void set_pivot(Vec2 pixels);
  Vec2 scale() const { return _scale; }
  float rotation() const { return _rotation; }
  Vec2 pivot() const { return _pivot; }
  // The display offset; made at the first call, gone with clear_display.
  DisplayOffset& display();
  const DisplayOffset* display_if_any() const { return _display.get(); }
  void clear_display();
  // Places it on the stage whatever its parent does: it inherits no transform, tint, clip or layer.
  void set_screen_placed(bool on);
  bool screen_placed() const { return _screen_placed; }

  Transform2D transform() const;                // to the parent
  Transform2D global_transform() const;         // to the stage, with all parents' scale and rotation
  Transform2D global_layout_transform() const;  // the same without any display offset
  Rect global_rect() const;                     // the upright rectangle around it
  Vec2 parent_size() const;                     // of the control above, or of the stage
  Vec2 to_global(Vec2 own) const { return global_transform() * own; }
  Vec2 to_local(Vec2 global) const { return global_transform().inverse() * global; }

  // Showing
  void set_visible(bool on);
  bool visible() const { return _visible; }  // it alone
  bool shown() const;                        // in the tree and visible, like all its parents
  void show() { set_visible(true); }
  void hide() { set_visible(false); }
  Color tint{1, 1, 1};      // for it and what it holds; above 1 it brightens
  Color own_tint{1, 1, 1};  // for it alone
  void set_alpha(float alpha) { tint.a = alpha; }
  void set_layer(int layer, bool absolute = false);  // adds up along the parents; high: above other branches
  int layer() const { return _layer; }
  int total_layer() const;
  bool behind_parent = false;  // drawn before its parent's own drawing
  bool one_piece = false;      // its still parts are drawn as one picture while it is shifted or scaled
  Clip clip = Clip::none;
  virtual Rect clip_box() const { return {{}, _size}; }  // what Clip::rect leaves
  MaterialRef material;                                  // for its own drawing
  Blend blend = Blend::normal;

  // Drawing. `draw` records; it runs again after redraw() or a new size.
  virtual void draw(Canvas& canvas) {}
  void redraw();
  Signal<Canvas&> on_draw;  // from outside: above the control's own drawing, below its children

  // Pointer and keys
  Pointer pointer = Pointer::stop;
  void set_pointer_below(Pointer mode);  // for it and all it holds
  Cursor cursor = Cursor::arrow;
  virtual Cursor cursor_at(Vec2 at) const { return cursor; }
  virtual bool hit(Vec2 at) const { return Rect({}, _size).contains(at); }
  virtual void input(InputEvent& event) {}  // under the pointer, or in focus for keys
  Signal<InputEvent&> on_input;             // the same, from outside; before `input`
  bool hovered() const;                     // the pointer is over it or what it holds
  Signal<> on_pointer_entered, on_pointer_left;

  // Drag and drop (Stage runs it)
  DragHooks drag;
  virtual std::any drag_data(Vec2 at) { return drag.start ? drag.start(at) : std::any(); }
  virtual bool accepts_drop(Vec2 at, const std::any& data) { return drag.accepts && drag.accepts(at, data); }
  virtual void dropped(Vec2 at, const std::any& data) {
    if (drag.drop) drag.drop(at, data);
  }
  virtual void drag_ended(bool accepted) {}  // every control hears the end of every drag

  // Focus
  FocusMode focus_mode = FocusMode::none;
  bool keeps_focus = false;  // keys cannot move the focus out of it
  void grab_focus();
  void release_focus();
  bool has_focus() const;
  void set_neighbour(Edge side, std::string path);  // relative path; empty: the nearest by position
  std::string neighbour(Edge side) const { return _neighbours[static_cast<int>(side)]; }
  std::string next_focus, previous_focus;
  Signal<> on_focus_gained, on_focus_lost;

  // Tooltip: a text, or a control built on demand
  std::string tooltip;
  virtual std::string tooltip_at(Vec2 at) const { return tooltip; }
  virtual std::unique_ptr<Control> make_tooltip(const std::string& text) { return nullptr; }  // null: a plain one
  std::function<std::unique_ptr<Control>(const std::string& text)> tooltip_maker;             // wins over make_tooltip
  // Place on the stage of the one thing that it explains now, if it has several; empty: it explains itself.
  virtual Rect tooltip_about() const { return {}; }

  // Look: own overrides, then the nearest theme
  std::string kind = "Control";          // for the theme; widgets name their own
  void set_variation(std::string name);  // "ButtonPrimary"
  const std::string& variation() const { return _variation; }
  void set_theme(ThemeRef theme);
  ThemeRef theme() const { return _theme; }
  void override_style(std::string_view item, StyleRef style);
  void override_color(std::string_view item, Color color);
  void override_number(std::string_view item, float number);
  void override_font(std::string_view item, FontRef font);
  void override_font_size(std::string_view item, float size);
  void remove_override(std::string_view item);
  bool has_override(std::string_view item) const;
  StyleRef theme_style(std::string_view item) const;  // never null
  Color theme_color(std::string_view item, Color fallback = {1, 1, 1}) const;
  float theme_number(std::string_view item, float fallback = 0) const;
  FontRef theme_font(std::string_view item = "font") const;
  float theme_font_size(std::string_view item = "font_size") const;
  TextureRef theme_icon(std::string_view item) const;
  // "font" and "font_size" with the named color, and "outline_size" (of both sides together), "outline_color",
  // "shadow_color", "shadow_offset_x", "shadow_offset_y", "shadow_outline_size".
  TextStyle theme_text(std::string_view color_item = "font_color") const;
  // What another kind looks like here: parts that are no controls of their own, like the bars of a Scroll.
  StyleRef theme_style_of(std::string_view other_kind, std::string_view item) const;
  virtual void look_changed() {}  // theme, override or variation changed

  // Notices
  Signal<> on_resized, on_moved;
  Signal<> on_needs_changed;       // its minimum size changed; sent before the layout
  Signal<> on_visibility_changed;  // it alone
  virtual void resized() {}

 protected:
  // The size that the content needs. The functions above apply `set_minimum`.
  virtual float content_width() const { return 0; }
  virtual float content_height(float width) const { return 0; }
  // Containers place their children in `arrange`, once a frame, after all changes. Their needs follow their children's.
  virtual bool is_container() const { return false; }
  virtual void arrange() {}
  void place(Control& child, const Rect& room);             // by the child's fit, at least its minimum
  void ask_arrange();                                       // the children have to be placed anew
  static float width_in(const Control& child, float room);  // the part of `room` that the child takes
  std::vector<Control*> shown_children() const;             // those that count in the layout

 private:
  friend class Stage;
  friend class Node;
  friend class Renderer;
  friend class DrawOrder;
  friend struct InputState;
  friend class CanvasLayer;
  struct Overrides;
  struct Used {  // a style it looked up, as it was then
    StyleRef style;
    uint32_t version;
  };
  void _follow();  // takes the rectangle that anchors, offsets and needs give
  void _follow_children(const Node& node);
  void _set_rect(const Rect& rect);
  bool _in_container() const;  // which then sets its rectangle
  void _wishes_changed();
  void _forget_needs() const { _least_width = _least_height = -1; }
  void _look_changed(bool below);
  void _check_styles();  // draws and lays out anew when a style it uses was changed in place
  Transform2D _layout_transform() const;
  template <class Own>
  Transform2D _up_to_stage(const Own& own) const;
  void _settle_now();  // its own part of the layout pass
  template <class T>
  void _override(std::string_view item, T value);
  template <class T>
  const T* _overridden(std::string_view item) const;
  const Theme* _nearest_theme() const;
  template <class Ask>
  auto _from_theme(const Ask& ask) const;
  StyleRef _use(StyleRef style) const;

  Sides _anchors, _offsets;
  Grow _grow_x = Grow::end, _grow_y = Grow::end;
  Fit _fit_x = Fit::fill, _fit_y = Fit::fill;
  float _stretch = 1;
  Vec2 _position, _size, _custom_minimum;
  mutable float _least_width = -1, _least_height = -1, _height_for = -1;  // cached needs; -1: to be asked
  Vec2 _told_needs;                                                       // when on_needs_changed was last sent
  Vec2 _scale{1, 1}, _pivot;
  float _rotation = 0;
  std::unique_ptr<DisplayOffset> _display;
  std::unique_ptr<Overrides> _overrides;
  mutable std::vector<Used> _used_styles;
  ThemeRef _theme;
  std::string _variation;
  std::string _neighbours[4];
  int _layer = 0;
  bool _layer_absolute = false, _visible = true, _screen_placed = false, _is_canvas_layer = false;
  bool _expand_x = false, _expand_y = false;
  bool _draw_needed = true, _arrange_needed = true, _follow_needed = true;
  Canvas _canvas;
};

// Covers the stage and draws above everything of a lower order: coach 20, hint bar 110, transition 120.
class CanvasLayer : public Control {
 public:
  explicit CanvasLayer(int order) : order(order) {
    pointer = Pointer::ignore;
    _is_canvas_layer = _screen_placed = true;
    cover();
  }
  const int order;
};

}  // namespace qm
