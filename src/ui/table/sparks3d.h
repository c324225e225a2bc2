// Splinters that fly up from the table where a card is struck or dies. Eight bursts at a time; the next one replaces
// the oldest.
#pragma once

#include <array>

#include "ui/table/table_eye.h"

namespace qm {

class Sparks3D : public Control {
 public:
  static constexpr int POOL = 8;
  static constexpr double LIFETIME = 0.55;

  explicit Sparks3D(const TableEye& eye);
  void burst(Vec3 at, Color color, int amount = 12, float speed = 1);
  int active_count() const;
  void update(double dt) override;
  void draw(Canvas& canvas) override;

 private:
  struct Burst {
    Vec3 at{0, 0, 0};
    Color color;
    int amount = 0;
    float speed = 1;
    double age = LIFETIME;
    uint64_t seed = 0;
  };
  void _add(const Burst& burst, std::vector<Vertex>& corners) const;

  const TableEye& _eye;
  std::array<Burst, POOL> _bursts;
  size_t _next = 0;
  uint64_t _seed = 0;
};

}  // namespace qm
