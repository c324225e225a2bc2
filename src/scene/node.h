// A part of the stage. A parent owns its children, and draws them in their order. Screens, controls, services that live
// for the whole run and 3D items are all nodes of one tree, whose root belongs to Stage.
#pragma once

#include <any>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "base/task.h"
#include "scene/ref.h"
#include "scene/signal.h"

namespace qm {

struct InputEvent;
class Control;
namespace scene_detail {
bool runs(const Node& node, bool paused);
}

class Node {
 public:
  Node();
  virtual ~Node();
  Node(const Node&) = delete;
  Node& operator=(const Node&) = delete;

  // Children
  template <class T, class... A>
  T& add(A&&... args) {
    return static_cast<T&>(adopt(std::make_unique<T>(std::forward<A>(args)...)));
  }
  Node& adopt(std::unique_ptr<Node> child, int index = -1);  // -1: last, in front of all others
  template <class T>
  T& adopt(std::unique_ptr<T> child, int index = -1) {  // the same, but returns the child's own type
    T& own = *child;
    adopt(std::unique_ptr<Node>(std::move(child)), index);
    return own;
  }
  std::unique_ptr<Node> detach();  // out of its parent; handlers and marks stay; dropping it frees it at once
  const std::vector<std::unique_ptr<Node>>& children() const { return _children; }
  Node* parent() const { return _parent; }
  int index() const;                // among its siblings
  void move_to(int index);          // -1: to the front
  void take_place_of(Node& other);  // takes the other node's place and frees it
  void clear();                     // free_later for all children

  // Life. free_later takes a node out of the tree and of every look-up now, and deletes it at the end of the step, so a
  // node may call it in its own event.
  void free_later();
  bool leaving() const;  // free_later was called for it or for a parent
  bool in_tree() const { return _in_tree; }
  bool was_ready() const { return _ready; }  // it has been in the tree
  virtual void entered() {}                  // in the tree, before its children
  virtual void ready() {}                    // once, after the first entering, children first
  virtual void left() {}
  virtual void update(double dt) {}            // each frame while `updates` is on
  void updates(bool on);                       // off at first
  void freeze(bool on);                        // stops updates and tweens of the whole subtree, but not its tasks
  void run_while_paused(bool on);              // for it and its children
  uint32_t number() const { return _number; }  // unique; also used to spread work over frames

  // Tasks (base/task.h). They end with this node, or when a step ends while the node is out of the tree.
  void start(Task<> task) { tasks().start(std::move(task)); }
  template <class Body, class = std::enable_if_t<std::is_invocable_r_v<Task<>, Body&>>>
  void start(Body body) {
    tasks().start(std::move(body));
  }  // a lambda that returns a Task; its captures are kept alive
  void after(double game_seconds, std::function<void()> call);
  void at_end_of_step(std::function<void()> call);
  // The same request several times in one step leads to one call.
  void once_at_end_of_step(const char* request, std::function<void()> call);
  void next_frame_call(std::function<void()> call);
  TaskScope& tasks();

  // Finding. A freed node drops out of every search at once.
  std::string name;
  Node* child(std::string_view name) const;    // direct child
  Node* find(std::string_view name) const;     // anywhere below, in tree order
  Node* at_path(std::string_view path) const;  // "Panel/Row/Ok", "../Other", "../@12", "/root/MusicAgent"
  template <class T>
  T* child_as(std::string_view name) const {
    return dynamic_cast<T*>(child(name));
  }
  template <class T = Node>
  T* find_as(std::string_view name) const {
    return dynamic_cast<T*>(find(name));
  }
  template <class T>
  T* ancestor() const {
    for (Node* node = _parent; node; node = node->_parent)
      if (auto* found = dynamic_cast<T*>(node)) return found;
    return nullptr;
  }
  template <class T>
  std::vector<T*> all() const {  // below this node, in tree order
    std::vector<T*> found;
    each_below([&](Node& node) {
      if (auto* match = dynamic_cast<T*>(&node)) found.push_back(match);
    });
    return found;
  }
  void each_below(const std::function<void(Node&)>& visit) const;
  bool is_below(const Node& other) const;  // other is one of its ancestors
  Control* as_control();                   // this node if it is a control, else null
  const Control* as_control() const { return const_cast<Node*>(this)->as_control(); }

  // Marks: any value under a text key
  template <class T>
  void set_mark(std::string_view key, T value) {
    _set_mark(key, std::any(std::move(value)));
  }
  void set_mark(std::string_view key, const char* value) { _set_mark(key, std::any(std::string(value))); }
  void remove_mark(std::string_view key);
  bool has_mark(std::string_view key) const { return _mark(key) != nullptr; }
  template <class T>
  T mark(std::string_view key, T fallback = {}) const {
    const std::any* value = _mark(key);
    const T* typed = value ? std::any_cast<T>(value) : nullptr;
    return typed ? *typed : fallback;
  }

  // Groups: look-ups across the tree ("cinematic_overlay"); Stage::group lists the members
  void join_group(std::string_view group);
  void leave_group(std::string_view group);
  bool in_group(std::string_view group) const;

  // Input that doesn't depend on the pointer's place. The node that is last in tree order gets it first; event.take()
  // ends the event.
  enum Listens { early = 1, late = 2 };  // before the controls get it; after them, if none took it
  void listen(int stages);               // early | late
  virtual void early_input(InputEvent& event) {}
  virtual void late_input(InputEvent& event) {}

  Signal<> on_left;  // after it left the tree

 protected:
  // Kinds that the stage treats in a special way. A Viewport sets its role itself, since its content has a stage of its
  // own.
  enum class Role : uint8_t { plain, control, viewport };
  Role _role = Role::plain;
  virtual void child_order_changed() {}  // a child came, went or moved

 private:
  friend struct InputState;
  friend class Stage;
  friend class Control;
  friend class DrawOrder;
  friend std::shared_ptr<scene_detail::Life> scene_detail::life_of(Node*);
  friend bool scene_detail::in_tree(const Node*);
  friend bool scene_detail::runs(const Node&, bool);
  void _set_mark(std::string_view key, std::any value);
  const std::any* _mark(std::string_view key) const;
  void _enter();
  void _leave();
  void _mark_leaving(bool on);
  void _children_changed();
  void _ask_layout();  // something below it has to be laid out

  Node* _parent = nullptr;
  std::vector<std::unique_ptr<Node>> _children;
  std::shared_ptr<scene_detail::Life> _life;  // made with the first Ref
  std::vector<std::pair<std::string, std::any>> _marks;
  std::vector<std::string> _groups;
  std::unique_ptr<TaskScope> _tasks;
  uint32_t _number;
  uint8_t _listens = 0;
  bool _in_tree = false, _ready = false, _leaving = false, _updates = false, _frozen = false, _while_paused = false;
  bool _layout_below = false;
};

}  // namespace qm
