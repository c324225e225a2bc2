// Stage's implementation, for the files of this room only. Which file does what:
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "scene/draw_order.h"
#include "scene/stage.h"
#include "scene/tween.h"

namespace qm {

class Renderer;
class Window;
struct InputState;

struct Stage::Impl {
  explicit Impl(Stage& owner, const WindowOptions& wishes) : stage(owner), options(wishes) {}

  Stage& stage;
  WindowOptions options;
  std::unique_ptr<Control> root;

  // Owned here, implemented in other files. Without a display `window` and `renderer` are null.
  std::shared_ptr<Window> window;
  std::shared_ptr<Renderer> renderer;
  std::shared_ptr<InputState> input;  // never null

  // Screen
  Vec2 pixels{1920, 1080};
  float unit_scale = 1;
  Stage::UnitScale unit_rule;            // empty: `unit_scale` never changes
  float drawn_for = 0;                   // pixels a unit
  void window_resized(Vec2 new_pixels);  // called by Window; lays out the root again

  // Frame
  bool running = false, paused = false;
  uint64_t frame = 0;
  double last_frame = 0;  // when it began, while the stage runs by itself
  void next_frame();
  bool puts_off(double seconds);  // whether drawing waits for the next frame, after `seconds` in this one
  bool put_off = false;
  // A step is one event, or all timers, updates or tweens of a frame. When the outermost step ends, postponed calls run
  // and freed nodes are deleted.
  void end_step();
  template <class Work>
  void step(const Work& work) {
    ++busy;
    work();
    --busy;
    end_step();
  }
  int busy = 0;
  void settle();  // end of step and layout, until neither has anything left to do
  bool layout();  // settles all sizes and places; false: nothing had changed
  static void settle_tree(Control& top);
  static void settle_below(Node& node);

  // Lists of nodes in tree order, rebuilt only after a change of the tree.
  struct TreeLists {
    std::vector<Node*> updating;     // updates(true), neither frozen nor below a frozen one
    std::vector<Node*> listening;    // listen(early | late)
    std::vector<Control*> controls;  // all shown ones
  };
  const TreeLists& lists();
  uint64_t tree_version = 1;  // grows when a node comes, goes, moves, is shown or hidden, or asks for updates or input

  void list_below(Node& node, bool runs, bool shown);
  TreeLists tree_lists;
  int frozen_depth = 0;
  uint64_t lists_version = 0;
  void update_nodes(double dt);
  std::vector<Node*> update_round;  // nodes to update in this frame; null for deleted ones
  std::vector<Ref<Control>> needs_to_tell;
  uint64_t styles_seen = 0;  // Style::changes at the last check
  uint64_t layouts = 0;      // containers arranged since the start; a still frame adds none
};

// Functions that the files of this room call in each other.
namespace scene_detail {

// node.cpp
void delete_freed();                        // nodes that free_later took out of the tree
void stop_left_tasks();                     // of nodes that left the tree and did not come back
bool before(const Node& a, const Node& b);  // a comes first in tree order
std::vector<Node*> members(std::string_view group, const Node* below);  // in the tree, in tree order
bool runs(const Node& node, bool paused);  // neither frozen nor stopped by the pause, itself or by a parent

// tween.cpp
void advance_tweens(double dt, bool paused);  // in the order in which they were made
void drop_tweens();

// stage.cpp
Stage::Impl* stage();                         // null while there is none
void layout_tree(Control& root, Vec2 units);  // for a tree outside of the stage, as compose() draws it
void tree_changed();                          // tree_version grows
void tell_needs(Control& control);            // sends its on_needs_changed before the next layout, if they did change

// window.cpp. Opening makes its GL context the current one; null and a warning when there is no display to open.
std::shared_ptr<Window> open_window(const WindowOptions& options);
void poll_window(Window& window, Stage& stage);  // feeds Stage::input, sends focus and close notices, tells new sizes
void run_frames(Stage& stage);                   // until it quits; never returns in a web page
bool may_sound();                                // a web page is silent until its first press
bool opens_sound_early();                        // a web page opens its sound device before the first picture
bool keeps_picture();                            // a web page does; other windows need one in each frame
void present(Window& window);                    // shows what was drawn
bool rests(Window& window);                      // true while minimized, after waiting as long as a frame takes
void set_window_pixels(Window& window, Vec2 pixels);
void vibrate(Window* window, int ms);

// renderer.cpp. Control's `_draw_needed` says that `draw` has to run anew into `_canvas`; Renderer is its friend.
std::shared_ptr<Renderer> make_renderer(Stage& stage);  // needs a current GL context
void draw_stage(Renderer& renderer, Stage& stage);      // one frame, viewports first
Image read_frame(Renderer& renderer);                   // what the last frame showed
bool is_frame_whole(const Renderer& renderer);

// stage_input.cpp. It also holds the functions of Stage from "Pointer and keys" to "Tooltips" and those of Control from
// `hovered` to `set_neighbour`.
std::shared_ptr<InputState> make_input_state();
void input_frame(Stage& stage, double dt);  // once a frame after layout: hover, drag target, tooltip delay
void lose_window_focus(Stage& stage);       // another window has it: lets go of all keys and buttons, then tells so
// The control left the tree or was hidden: ends focus, press, hover and drag of it and of all below it.
void control_gone(Stage& stage, Control& control);
void control_came(Stage& stage, const Control& control);  // a control that only moved in the tree keeps the focus

// audio.cpp
void poll_sound();  // sends on_finished of voices

}  // namespace scene_detail
}  // namespace qm
