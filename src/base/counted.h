// Reference counting for objects that are shared on one thread. The count is in the object; there is no lock.
#pragma once

#include <cstddef>
#include <cstdint>
#include <utility>

namespace qm {

class Counted {
 public:
  Counted() = default;
  Counted(const Counted&) {}  // a copy starts with no owners
  Counted& operator=(const Counted&) { return *this; }
  uint32_t owners() const { return _owners; }

 private:
  template <class T>
  friend class Shared;
  uint32_t _owners = 0;
};

template <class T>
class Shared {
 public:
  Shared() = default;
  Shared(std::nullptr_t) {}
  explicit Shared(T* object) : _object(object) { _take(); }
  Shared(const Shared& other) : _object(other._object) { _take(); }
  Shared(Shared&& other) noexcept : _object(std::exchange(other._object, nullptr)) {}
  Shared& operator=(Shared other) noexcept {
    std::swap(_object, other._object);
    return *this;
  }
  ~Shared() {
    if (_object && --_object->_owners == 0) _delete();
  }
  T* get() const { return _object; }
  T* operator->() const { return _object; }
  T& operator*() const { return *_object; }
  explicit operator bool() const { return _object != nullptr; }
  bool operator==(const Shared& other) const { return _object == other._object; }
  bool operator==(const T* other) const { return _object == other; }

 private:
  void _take() {
    if (_object) ++_object->_owners;
  }
  // A separate function keeps the destructor short enough to be inlined
  [[gnu::noinline]] void _delete() { delete _object; }
  T* _object = nullptr;
};

}  // namespace qm
