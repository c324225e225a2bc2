// Short lists that need no allocation until they outgrow their built-in room, and small maps on top of them. For values
// that are made or copied all the time; elsewhere use std::vector and std::map.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <initializer_list>
#include <new>
#include <type_traits>
#include <utility>

namespace qm {

// Holds up to N values inside the object and moves them to an aligned heap block when more come.
// _data points at the storage in use, so comparing it with _room() tells whether there is a block
// to free. The first _size slots hold living objects and the rest is raw memory, hence the
// placement new and the explicit destructor calls. Growing invalidates pointers and iterators, and
// indices are not checked.
template <class T, uint32_t N>
class SmallVec {
 public:
  using value_type = T;

  SmallVec() = default;
  SmallVec(std::initializer_list<T> values) { assign(values.begin(), values.end()); }
  // Takes part just for types that can be dereferenced, so two plain numbers are not mistaken for
  // iterators.
  template <class Iterator, class = decltype(*std::declval<Iterator>())>
  SmallVec(Iterator first, Iterator last) {
    assign(first, last);
  }
  SmallVec(const SmallVec& other) { _copy(other); }
  SmallVec(SmallVec&& other) noexcept { _take(other); }
  SmallVec& operator=(const SmallVec& other) {
    if (this != &other) {
      // Keeps the storage, so a block that is large enough is used again.
      clear();
      _copy(other);
    }
    return *this;
  }
  SmallVec& operator=(SmallVec&& other) noexcept {
    if (this != &other) {
      // _take overwrites _data, so a block still held here would leak.
      _release();
      _take(other);
    }
    return *this;
  }
  ~SmallVec() { _release(); }

  // Reading
  uint32_t size() const { return _size; }
  bool empty() const { return _size == 0; }
  T* data() { return _data; }
  const T* data() const { return _data; }
  T* begin() { return _data; }
  T* end() { return _data + _size; }
  const T* begin() const { return _data; }
  const T* end() const { return _data + _size; }
  T& operator[](size_t index) { return _data[index]; }
  const T& operator[](size_t index) const { return _data[index]; }
  T& front() { return _data[0]; }
  T& back() { return _data[_size - 1]; }
  const T& front() const { return _data[0]; }
  const T& back() const { return _data[_size - 1]; }
  bool has(const T& value) const { return std::find(begin(), end(), value) != end(); }
  bool operator==(const SmallVec& other) const {
    return _size == other._size && std::equal(begin(), end(), other.begin());
  }

  // Changing. `value` may be an entry of the list itself.
  void push_back(T value) {
    // The parameter is an object of its own, made before _grow frees the old block, so passing an
    // entry of this list works.
    if (_size == _capacity) _grow(_size + 1);
    new (_data + _size) T(std::move(value));
    ++_size;
  }
  template <class... Args>
  T& emplace_back(Args&&... args) {
    // Braces let aggregates work without a constructor. The value is made first and then moved in,
    // not built in place.
    push_back(T{std::forward<Args>(args)...});
    return back();
  }
  void pop_back() { _data[--_size].~T(); }
  void insert(size_t index, T value) {
    push_back(std::move(value));
    // Inserting X at 1 into A B C first gives A B C X, then the rotation gives A X B C. An index
    // equal to the old size appends.
    std::rotate(begin() + index, end() - 1, end());
  }
  void remove_at(size_t index) {
    // Removing index 1 from A B C moves C onto B, and pop_back destroys the leftover last slot.
    // The order is kept; the index must be below size().
    std::move(begin() + index + 1, end(), begin() + index);
    pop_back();
  }
  bool remove(const T& value) {  // the first entry that equals it
    const T* place = std::find(begin(), end(), value);
    if (place == end()) return false;
    remove_at(static_cast<size_t>(place - begin()));
    return true;
  }
  template <class Iterator>
  void assign(Iterator first, Iterator last) {
    // The range must not lie in this list, because its entries are destroyed before they are read.
    clear();
    for (; first != last; ++first) push_back(*first);
  }
  void resize(uint32_t size, const T& value = T()) {
    while (_size > size) pop_back();
    while (_size < size) push_back(value);
  }
  void clear() {
    if constexpr (!std::is_trivially_destructible_v<T>)
      for (uint32_t i = 0; i < _size; ++i) _data[i].~T();
    _size = 0;
  }

 private:
  T* _room() { return reinterpret_cast<T*>(_inline); }
  void _copy(const SmallVec& other) {  // into an empty list
    if (other._size > _capacity) _grow(other._size);
    if constexpr (std::is_trivially_copyable_v<T>) {
      if (other._size) std::memcpy(static_cast<void*>(_data), other._data, other._size * sizeof(T));
    } else {
      for (uint32_t i = 0; i < other._size; ++i) new (_data + i) T(other._data[i]);
    }
    _size = other._size;
  }
  void _take(SmallVec& other) {  // into a list without content or storage
    // A heap block changes hands without touching its entries, and the other list returns to its
    // built-in room. Built-in entries have no block to hand over and are moved one by one.
    if (other._data != other._room()) {
      _data = std::exchange(other._data, other._room());
      _capacity = std::exchange(other._capacity, N);
      _size = std::exchange(other._size, 0);
      return;
    }
    _data = _room();
    _capacity = N;
    for (uint32_t i = 0; i < other._size; ++i) new (_data + i) T(std::move(other._data[i]));
    _size = other._size;
    other.clear();
  }
  void _grow(uint32_t needed) {
    // Doubling keeps repeated push_back cheap: with N = 4 the capacity goes 4, 8, 16. Copying 20
    // entries into such a list asks for 20 at once.
    const uint32_t capacity = std::max(needed, _capacity * 2);
    T* data = static_cast<T*>(::operator new(capacity * sizeof(T), std::align_val_t(alignof(T))));
    for (uint32_t i = 0; i < _size; ++i) {
      new (data + i) T(std::move(_data[i]));
      _data[i].~T();
    }
    // The built-in room is part of the object and must not be freed. The alignment has to match
    // the one given to operator new.
    if (_data != _room()) ::operator delete(_data, std::align_val_t(alignof(T)));
    _data = data;
    _capacity = capacity;
  }
  void _release() {
    clear();
    if (_data != _room()) ::operator delete(_data, std::align_val_t(alignof(T)));
    _data = _room();
    _capacity = N;
  }

  // May point into the object itself, so a SmallVec must not be moved by copying its bytes.
  T* _data = _room();
  uint32_t _size = 0, _capacity = N;
  alignas(T) unsigned char _inline[N * sizeof(T)];
};

// A map of a few entries, in the order in which they were added. Look-ups walk the list.
template <class Key, class Value, uint32_t N>
class SmallMap {
 public:
  using Entry = std::pair<Key, Value>;

  const Value* find(const Key& key) const {
    for (const Entry& entry : _entries)
      if (entry.first == key) return &entry.second;
    return nullptr;
  }
  Value get(const Key& key, Value fallback = Value()) const {
    const Value* found = find(key);
    return found ? *found : fallback;
  }
  // Adds a default value when the key is new. The reference holds until an entry is added or
  // removed.
  Value& operator[](const Key& key) {
    for (Entry& entry : _entries)
      if (entry.first == key) return entry.second;
    _entries.push_back({key, Value()});
    return _entries.back().second;
  }
  bool has(const Key& key) const { return find(key) != nullptr; }
  void remove(const Key& key) {
    for (uint32_t i = 0; i < _entries.size(); ++i)
      if (_entries[i].first == key) return _entries.remove_at(i);
  }
  void clear() { _entries.clear(); }
  uint32_t size() const { return _entries.size(); }
  bool empty() const { return _entries.empty(); }
  Entry* begin() { return _entries.begin(); }
  Entry* end() { return _entries.end(); }
  const Entry* begin() const { return _entries.begin(); }
  const Entry* end() const { return _entries.end(); }
  // Order counts: the same pairs added in another order compare unequal.
  bool operator==(const SmallMap& other) const { return _entries == other._entries; }

 private:
  SmallVec<Entry, N> _entries;
};

}  // namespace qm
