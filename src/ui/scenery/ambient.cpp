/*
 * Sets up an endless particle field and keeps it as wide as its host. The fit is repeated on each
 * resize and once in the next frame, and until the host has a width the stage's size stands in.
 */
#include "ui/scenery/ambient.h"

#include "scene/stage.h"

namespace qm {

namespace {

ParticleLook mote_look(Color color) {
  ParticleLook look;
  look.amount = Ambient::MOTES;
  // Running ahead by a whole lifetime fills the screen from the start.
  look.lifetime = look.run_ahead = 16;
  look.one_shot = false;
  look.spread = 14 * 3.14159265f / 180;
  look.speed_min = 30, look.speed_max = 80;
  look.size_min = 3, look.size_max = 8;
  look.color = color;
  look.color_over_life = {{0, {1, 1, 1, 0}}, {0.2f, {1, 1, 1}}, {0.8f, {1, 1, 1}}, {1, {1, 1, 1, 0}}};
  return look;
}

}  // namespace

Ambient::Ambient(Color color) : Particles(mote_look(color)) { pointer = Pointer::ignore; }

Ambient& Ambient::add_to(Control& host, Color color) {
  Ambient& motes = host.add<Ambient>(color);
  motes.fit(host);
  host.on_resized.connect(motes, [&motes, &host] { motes.fit(host); });
  motes.next_frame_call([&motes, &host] { motes.fit(host); });
  return motes;
}

void Ambient::fit(const Control& host) {
  const Vec2 box = host.size().x > 0 ? host.size() : Stage::get().size();
  look.box = {box.x / 2, 8};
  // The source lies just below the bottom edge, so motes drift into view.
  set_position({box.x / 2, box.y + 10});
}

}  // namespace qm
