// A weak handle to a node: it knows when the node is gone.
#pragma once

#include <memory>

namespace qm {

class Node;

namespace scene_detail {
struct Life {
  Node* node;            // null once freed
  bool leaving = false;  // free_later was called
};
std::shared_ptr<Life> life_of(Node* node);
bool in_tree(const Node* node);
bool shown(const Node* node);
}  // namespace scene_detail

template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* node) : _life(node ? scene_detail::life_of(node) : nullptr), _node(node) {}
  Ref(T& node) : Ref(&node) {}

  // The node, or null once it is freed or about to be.
  T* get() const { return alive() ? _node : nullptr; }
  T* operator->() const { return get(); }
  T& operator*() const { return *get(); }
  explicit operator bool() const { return alive(); }
  bool alive() const { return _life && _life->node && !_life->leaving; }
  bool in_tree() const { return alive() && scene_detail::in_tree(_life->node); }
  bool shown() const { return alive() && scene_detail::shown(_life->node); }  // in the tree, it and its parents visible
  bool operator==(const Ref& other) const { return get() == other.get(); }

 private:
  std::shared_ptr<scene_detail::Life> _life;
  T* _node = nullptr;
};

}  // namespace qm
