#include "ui/packs/sealed_pack.h"

#include <algorithm>

#include "ui/packs/pack_art.h"
#include "ui/packs/pack_stage_3d.h"

namespace qm {

namespace {

class FlatSealedPack : public SealedPack {
 public:
  FlatSealedPack(const std::string& kind, const std::string& finish) : _view(add<PackView>(kind, finish)) {
    _view.cover();
    foil = _view.body->foil();
  }

  TearSwipe::Seam seam() const override {
    const Vec2 left = position() + Vec2(0, PackArt::CUT * size().y);
    return {left, left + Vec2(size().x, 0)};
  }

  void wait() override {
    const float height = parent_size().y;
    const auto swing = [&](auto property, double seconds, auto from, auto to) {
      _moves.on(_view)
          .to(seconds, property, from)
          .curve(Curve::sine_in_out)
          .to(seconds, property, to)
          .curve(Curve::sine_in_out)
          .loops();
    };
    swing(shift_of(_view), 1.3, Vec2(0, -0.012f * height), Vec2(0, 0.004f * height));
    swing(turn_of(_view), 1.7, 0.025f, -0.025f);
    _moves.on(_view).each(1.1, -0.2f, 1, [this](float at) { _view.set_sheen(at); }).wait(1.2).loops();
  }
  void stop_waiting() override {
    _moves.stop();
    _view.clear_display();
    _view.set_sheen(-1);
  }

  void set_tear(float share, int direction, float) override { _view.set_tear(share, direction); }

  // The strip flies off, the body swells and drops.
  void burst() override {
    const Vec2 pack = size();
    PackArt &top = *_view.top, &body = *_view.body;
    const float aside = std::min(1.05f * pack.x, position().x + 0.45f * pack.x);  // it stays on the screen
    _view.set_tear(1, body.tear() > 0 ? body.direction() : 1);
    _moves.on(*_view.words).to(0.22, alpha_of(*_view.words), 0.0f);
    _moves.on(top)
        .to(0.7, shift_of(top), Vec2(-aside, -0.04f * pack.y))
        .curve(Curve::cubic_out)
        .with()
        .to(0.7, rotation_of(top), -0.8f)
        .with()
        .to(0.5, alpha_of(top), 0.0f)
        .delay(0.3);
    _moves.on(body)
        .to(0.14, scale_of(body), Vec2(1.1f, 1.1f))
        .curve(Curve::back_out)
        .wait(0.51)
        .to(0.4, shift_of(body), pack * Vec2(0, 0.6f))
        .curve(Curve::back_in)
        .with()
        .to(0.4, alpha_of(body), 0.0f)
        .call([this] { hide(); });
  }
  void end() override { _moves.stop(), hide(); }

 private:
  PackView& _view;
  TweenList _moves;
};

class SpaceSealedPack : public SealedPack {
 public:
  // `made`: whether the stage could be set up
  SpaceSealedPack(const std::string& kind, const std::string& finish, bool& made) : _stage(add<PackStage3D>()) {
    made = _stage.setup(kind, true, finish);
    foil = PackFinishes::entry(finish, kind).foil.lightened(0.2f);
  }

  // The stage covers the ceremony; this control lies over its pack and takes the swipe.
  void lay_out(const Rect& pack, Vec2 area) override {
    constexpr float FITS = 0.93f, RAISED = 0.035f;  // above the flat one, since it stands on something
    set_rect(pack);
    _stage.set_rect({-pack.position, area});
    _stage.set_framing(pack.size.y / area.y * FITS, RAISED + 0.5f - pack.center().y / area.y);
  }

  TearSwipe::Seam seam() const override {
    const TearSwipe::Seam own = _stage.seam_line_local();
    const Vec2 to_ceremony = position() + _stage.position();
    return {own[0] + to_ceremony, own[1] + to_ceremony};
  }

  void stop_waiting() override { _stage.stop_idle(); }

  // The pen is somewhere on the seam; the seam's own ends lie a little inside the pack's edges.
  void set_tear(float share, int direction, float pen) override {
    constexpr float LEFT = PackModel::SEAM[0].x, RIGHT = PackModel::SEAM[1].x, EDGE = PackModel::WIDTH / 2;
    constexpr float CATCHES_UP = 0.12f;  // a tear that begins in the middle first runs up to the pen
    const TearSwipe::Seam line = seam();
    const float along = (pen - line[0].x) / std::max(1.0f, line[1].x - line[0].x), x = LEFT + (RIGHT - LEFT) * along;
    const float way = std::clamp((direction >= 0 ? EDGE + x : EDGE - x) / (2 * EDGE), 0.0f, 1.0f);
    _stage.set_tear_dir(direction);
    _stage.set_tear(share, way * std::min(1.0f, share / CATCHES_UP));
  }

  void burst() override {
    _stage.on_visibility_changed.connect(*this, [this] { hide(); });
    _stage.burst();
  }

 private:
  PackStage3D& _stage;
};

}  // namespace

SealedPack::SealedPack() {
  name = "Pack";
  pointer = Pointer::stop;
  cursor = Cursor::hand;
}

std::unique_ptr<SealedPack> SealedPack::make(const std::string& kind, const std::string& finish) {
  if (PackStage3D::available()) {
    bool made = false;
    auto pack = std::make_unique<SpaceSealedPack>(kind, finish, made);
    if (made) return pack;
  }
  return std::make_unique<FlatSealedPack>(kind, finish);
}

}  // namespace qm
