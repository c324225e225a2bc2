/*
 * Keeps the tree of nodes, in which each parent owns its children, and tells nodes when they enter
 * or leave it. adopt and detach are the two ways in and out; free_later and take_place_of build on
 * them. A freed node is marked as leaving, detached and parked in `freed` until delete_freed
 * destroys it, so code still running in the step can finish with it. Groups, pending requests and
 * nodes that left with tasks are held in lists shared by all nodes, which the destructor and
 * stop_left_tasks keep in order.
 */
#include "scene/node.h"

#include <algorithm>
#include <map>

#include "base/log.h"
#include "scene/control.h"
#include "scene/stage_impl.h"

namespace qm {

namespace {

uint32_t last_number = 0;
std::vector<std::unique_ptr<Node>> freed;  // out of the tree, deleted at the end of the step
std::vector<Ref<Node>> left_with_tasks;    // out of the tree, perhaps only for a moment
std::map<std::string, std::vector<Node*>, std::less<>> groups;

// Holds the node's number rather than its address, which a later node could be given again.
struct Request {
  uint32_t node;
  std::string name;
  bool operator==(const Request&) const = default;
};
std::vector<Request> requests;  // calls of once_at_end_of_step that have not run yet

// Tasks take their arguments by value, because they outlive the call that starts them.
Task<> call_after(double time, std::function<void()> call) {
  co_await seconds(time);
  call();
}
Task<> call_at_end_of_step(std::function<void()> call) {
  co_await end_of_step();
  call();
}
Task<> call_next_frame(std::function<void()> call) {
  co_await next_frame();
  call();
}

}  // namespace

namespace scene_detail {

std::shared_ptr<Life> life_of(Node* node) {
  // Made on first demand and shared from then on. The destructor sets its node to null and
  // _mark_leaving updates its flag, so a holder can tell what became of the node.
  if (!node->_life) node->_life = std::make_shared<Life>(Life{node, node->_leaving});
  return node->_life;
}

bool in_tree(const Node* node) { return node->_in_tree; }

bool shown(const Node* node) {
  if (!node->in_tree()) return false;
  // One hidden control hides all that lies below it; nodes that are not controls are passed over.
  for (; node; node = node->parent())
    if (const Control* control = node->as_control(); control && !control->visible()) return false;
  return true;
}

bool runs(const Node& node, bool paused) {
  for (const Node* at = &node; at; at = at->_parent) {
    // A frozen node stops everything below it, paused or not. _while_paused on the node or on an
    // ancestor only lifts the pause.
    if (at->_frozen) return false;
    if (at->_while_paused) paused = false;
  }
  return !paused;
}

void delete_freed() {
  // Each round destroys a batch that was swapped out, so destructors can add to `freed` without
  // disturbing it; the loop then takes those as well.
  while (!freed.empty()) {
    std::vector<std::unique_ptr<Node>> now;  // their destructors may free others
    now.swap(freed);
  }
}

void stop_left_tasks() {
  if (left_with_tasks.empty()) return;
  // Moved out first, so that nodes leaving while tasks are stopped go into a fresh list. A node
  // that is back in the tree by now, such as one given to another parent, keeps its tasks.
  const auto left = std::move(left_with_tasks);
  left_with_tasks.clear();
  for (auto& node : left)
    if (node && !node->in_tree()) node->tasks().stop_all();
}

// Order of a walk through the tree, parents first. The deeper node is raised to the other's level,
// then both climb until they share a parent, whose list decides. Both have to belong to the same
// tree for the answer to mean anything.
bool before(const Node& a, const Node& b) {
  const auto depth_of = [](const Node* node) {
    int depth = 0;
    while ((node = node->parent())) ++depth;
    return depth;
  };
  const Node *one = &a, *other = &b;
  int deep_one = depth_of(one), deep_other = depth_of(other);
  const bool one_deeper = deep_one > deep_other;
  for (; deep_one > deep_other; --deep_one) one = one->parent();
  for (; deep_other > deep_one; --deep_other) other = other->parent();
  if (one == other) return !one_deeper && &a != &b;  // a parent comes before what it holds
  while (one->parent() != other->parent()) one = one->parent(), other = other->parent();
  return one->index() < other->index();
}

std::vector<Node*> members(std::string_view group, const Node* below) {
  std::vector<Node*> found;
  const auto entry = groups.find(group);
  if (entry == groups.end()) return found;
  for (Node* node : entry->second)
    if (node->in_tree() && !node->leaving() && (!below || node->is_below(*below))) found.push_back(node);
  // A group lists its nodes in the order they joined, so they are sorted into tree order here.
  std::sort(found.begin(), found.end(), [](const Node* a, const Node* b) { return before(*a, *b); });
  return found;
}

}  // namespace scene_detail

Node::Node() : _number(++last_number) {}

Node::~Node() {
  if (_life) _life->node = nullptr;
  for (const auto& group : _groups) std::erase(groups[group], this);
  // The slot in update_round is set to null instead of being erased, so the other entries keep
  // their places.
  if (_updates)
    if (Stage::Impl* stage = scene_detail::stage())
      std::replace(stage->update_round.begin(), stage->update_round.end(), this, static_cast<Node*>(nullptr));
  // Calls that have not run yet go with the node, and so do their requests.
  if (!requests.empty()) std::erase_if(requests, [this](const Request& request) { return request.node == _number; });
  _tasks.reset();
  // The children forget their parent first, so that their destructors cannot reach a node that is
  // half gone.
  for (auto& child : _children) child->_parent = nullptr;
  _children.clear();
}

// Children

Node& Node::adopt(std::unique_ptr<Node> child, int index) {
  // `child` must not be null. The reference stays good after the pointer has moved into the list.
  // A negative index, or one past the end, appends.
  Node& node = *child;
  node._parent = this;
  const bool last = index < 0 || index >= static_cast<int>(_children.size());
  _children.insert(last ? _children.end() : _children.begin() + index, std::move(child));
  if (_leaving != node._leaving) node._mark_leaving(_leaving);  // also for a child rescued from a leaving parent
  if (Control* control = node.as_control()) control->_forget_needs(), control->_follow_needed = true;
  _children_changed();
  if (_in_tree) node._enter();
  // Checked again, because a callback in _enter may have taken the node out.
  if (const Control* control = node.as_control(); control && node._in_tree)
    if (Stage::Impl* stage = scene_detail::stage()) scene_detail::control_came(stage->stage, *control);
  return node;
}

std::unique_ptr<Node> Node::detach() {
  if (!_parent) return nullptr;
  Node* const parent = _parent;
  // Reported while the control is still in its place in the tree.
  if (_in_tree)
    if (Control* control = as_control())
      if (Stage::Impl* stage = scene_detail::stage()) scene_detail::control_gone(stage->stage, *control);
  const auto place = parent->_children.begin() + index();
  std::unique_ptr<Node> self = std::move(*place);
  parent->_children.erase(place);
  // By now the node is out of its parent's list, so index() gives -1 during these callbacks
  // although _parent is still set.
  if (_in_tree) _leave();  // `left` can still use its parent
  _parent = nullptr;
  parent->_children_changed();
  return self;
}

int Node::index() const {
  if (!_parent) return -1;
  for (size_t i = 0; i < _parent->_children.size(); ++i)
    if (_parent->_children[i].get() == this) return static_cast<int>(i);
  return -1;
}

void Node::move_to(int index) {
  if (!_parent) return;
  auto& list = _parent->_children;
  const int from = this->index(), last = static_cast<int>(list.size()) - 1;
  const int to = index < 0 || index > last ? last : index;
  if (to == from) return;
  // Turns only the stretch between the two places: moving the first of A B C D to 2 gives B C A D.
  // The node never leaves the tree, so no callbacks run.
  if (to > from)
    std::rotate(list.begin() + from, list.begin() + from + 1, list.begin() + to + 1);
  else
    std::rotate(list.begin() + to, list.begin() + from, list.begin() + from + 1);
  _parent->_children_changed();
}

void Node::take_place_of(Node& other) {
  Node* const parent = other._parent;
  if (!parent || !_parent || &other == this) return;
  std::unique_ptr<Node> self = detach();
  // Read after the detach, which may have shifted it: with this node at 0 and `other` at 2 in the
  // same list, the place is now 1.
  const int place = other.index();
  other.free_later();
  parent->adopt(std::move(self), place);
}

// free_later ignores a node that is already leaving. Children share their parent's flag, so
// without the check the loop would never end.
void Node::clear() {
  while (!_leaving && !_children.empty()) _children.back()->free_later();  // a leaving node takes its children along
}

void Node::_children_changed() {
  if (_in_tree) scene_detail::tree_changed();
  if (Control* control = as_control(); control && control->is_container()) control->needs_changed();
  // Marks all ancestors, even above one that is marked already, since the children's order may have changed.
  for (Node* node = this; node; node = node->_parent) node->_layout_below = true;
  child_order_changed();
}

void Node::_ask_layout() {
  // Stops at the first marked node, relying on the ancestors of a marked node being marked too.
  for (Node* node = this; node && !node->_layout_below; node = node->_parent) node->_layout_below = true;
}

// Life

void Node::free_later() {
  if (_leaving) return;
  if (!_parent) {
    QM_WARN("A node without a parent belongs to whoever holds it; it cannot free itself: " + name);
    return;
  }
  // Marked before the detach: this stops the tasks of the whole branch, and _leave then has no
  // need to list its nodes in left_with_tasks.
  _mark_leaving(true);
  freed.push_back(detach());
}

void Node::_mark_leaving(bool on) {
  _leaving = on;
  if (_life) _life->leaving = on;
  if (on && _tasks) _tasks->stop_all();
  for (auto& child : _children) child->_mark_leaving(on);
}

bool Node::leaving() const { return _leaving; }

void Node::_enter() {
  _in_tree = true;
  if (Control* control = as_control()) control->_look_changed(false);
  // entered() runs from the top down, ready() from the bottom up and only once in a node's life.
  // Callbacks may add or remove children, hence the loop by index; a child adopted during
  // entered() has been entered by adopt already and is skipped.
  entered();
  for (size_t i = 0; _in_tree && i < _children.size(); ++i)
    if (!_children[i]->_in_tree) _children[i]->_enter();
  if (!_in_tree) return;  // a callback took it out again
  if (!_ready) {
    _ready = true;
    ready();
  }
  Stage::Impl* stage = scene_detail::stage();
  if (stage && stage->stage.on_node_added.connected()) stage->stage.on_node_added.emit(*this);
}

void Node::_leave() {
  // Children leave before their parent, last one first. The index is checked again because
  // callbacks may shorten the list.
  for (size_t i = _children.size(); i-- > 0;)
    if (i < _children.size() && _children[i]->_in_tree) _children[i]->_leave();
  _in_tree = false;
  if (_tasks && !_leaving) left_with_tasks.emplace_back(this);
  left();
  on_left.emit();
}

void Node::updates(bool on) {
  if (_updates == on) return;
  _updates = on;
  // Outside the tree nothing has to be reported, since adopt does so when the node comes in.
  // freeze, run_while_paused and listen do the same.
  if (_in_tree) scene_detail::tree_changed();
}

void Node::freeze(bool on) {
  if (_frozen == on) return;
  _frozen = on;
  if (_in_tree) scene_detail::tree_changed();
}

void Node::run_while_paused(bool on) {
  if (_while_paused == on) return;
  _while_paused = on;
  if (_in_tree) scene_detail::tree_changed();
}

// Waiting steps

TaskScope& Node::tasks() {
  if (!_tasks) _tasks = std::make_unique<TaskScope>();
  return *_tasks;
}

void Node::after(double game_seconds, std::function<void()> call) { start(call_after(game_seconds, std::move(call))); }
void Node::at_end_of_step(std::function<void()> call) { start(call_at_end_of_step(std::move(call))); }
void Node::next_frame_call(std::function<void()> call) { start(call_next_frame(std::move(call))); }

void Node::once_at_end_of_step(const char* request, std::function<void()> call) {
  Request wanted{_number, request};
  // While a request is pending, the first call stands and later ones with the same name are
  // dropped.
  if (std::find(requests.begin(), requests.end(), wanted) != requests.end()) return;
  requests.push_back(wanted);
  at_end_of_step([wanted, call = std::move(call)] {
    std::erase(requests, wanted);  // before the call: it may ask again
    call();
  });
}

// Finding

Node* Node::child(std::string_view name) const {
  for (const auto& node : _children)
    if (node->name == name) return node.get();
  return nullptr;
}

Node* Node::find(std::string_view name) const {
  // Searches depth first: a match deep below the first child wins over the second child itself.
  for (const auto& node : _children) {
    if (node->name == name) return node.get();
    if (Node* found = node->find(name)) return found;
  }
  return nullptr;
}

namespace {

// "@12" is the child with that number, whatever its name.
Node* child_at(const Node& parent, std::string_view part) {
  // `part` must not be empty; at_path skips empty parts before calling this.
  if (part[0] != '@') return parent.child(part);
  for (const auto& child : parent.children())
    if (std::to_string(child->number()) == part.substr(1)) return child.get();
  return nullptr;
}

}  // namespace

Node* Node::at_path(std::string_view path) const {
  const Node* at = this;
  // A path from the root begins with the root's own name: "/main/menu" needs a root called "main"
  // and then looks for "menu" below it.
  if (!path.empty() && path[0] == '/') {
    while (at->_parent) at = at->_parent;
    const size_t end = path.find('/', 1);
    if (path.substr(1, end == path.npos ? end : end - 1) != at->name) return nullptr;
    path = end == path.npos ? "" : path.substr(end + 1);
  }
  while (at && !path.empty()) {
    const size_t end = path.find('/');
    const std::string_view part = path.substr(0, end);
    // Empty parts and "." stay where they are, so "a//b" equals "a/b" and an empty path gives the
    // node itself. Going above the root ends the walk with null.
    if (part == "..")
      at = at->_parent;
    else if (!part.empty() && part != ".")
      at = child_at(*at, part);
    path = end == path.npos ? "" : path.substr(end + 1);
  }
  return const_cast<Node*>(at);
}

void Node::each_below(const std::function<void(Node&)>& visit) const {
  for (size_t i = 0; i < _children.size(); ++i) {
    Node& node = *_children[i];
    visit(node);
    // The visitor may change the list, so the walk goes below a node only if it still sits in its
    // slot.
    if (i < _children.size() && _children[i].get() == &node) node.each_below(visit);
  }
}

bool Node::is_below(const Node& other) const {
  for (const Node* node = _parent; node; node = node->_parent)
    if (node == &other) return true;
  return false;
}

// The role stands in for a dynamic_cast, so only a Control may carry Role::control.
Control* Node::as_control() { return _role == Role::control ? static_cast<Control*>(this) : nullptr; }

// Marks and groups

void Node::_set_mark(std::string_view key, std::any value) {
  for (auto& [name, old] : _marks)
    if (name == key) {
      old = std::move(value);
      return;
    }
  _marks.emplace_back(std::string(key), std::move(value));
}

const std::any* Node::_mark(std::string_view key) const {
  for (const auto& [name, value] : _marks)
    if (name == key) return &value;
  return nullptr;
}

void Node::remove_mark(std::string_view key) {
  std::erase_if(_marks, [&](const auto& mark) { return mark.first == key; });
}

void Node::join_group(std::string_view group) {
  if (in_group(group)) return;
  _groups.emplace_back(group);
  // Membership is kept on both sides: the shared list serves members(), the node's own lets the
  // destructor find the groups to leave. A node may join while outside the tree; members() passes
  // over it until it comes in.
  groups[_groups.back()].push_back(this);
}

void Node::leave_group(std::string_view group) {
  if (!in_group(group)) return;
  // The entry is sure to exist, since join_group made it and entries stay even when their lists
  // are empty.
  std::erase(groups.find(group)->second, this);
  std::erase(_groups, group);
}

bool Node::in_group(std::string_view group) const {
  return std::find(_groups.begin(), _groups.end(), group) != _groups.end();
}

void Node::listen(int stages) {
  if (_listens == stages) return;
  // Only the low eight bits are kept, so the stages have to fit in them.
  _listens = static_cast<uint8_t>(stages);
  if (_in_tree) scene_detail::tree_changed();
}

}  // namespace qm
