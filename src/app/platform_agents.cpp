#include "app/platform_agents.h"

#include "base/text.h"
#include "platform/steam_platform.h"
#include "platform/telemetry.h"
#include "scene/gpu_name.h"
#include "scene/stage.h"

namespace qm {

namespace {

Telemetry::Device device(const Stage& stage) {
  const Vec2 pixels = stage.pixels();
  return {fill("%dx%d", {static_cast<int>(pixels.x), static_cast<int>(pixels.y)}), gpu_name()};
}

class TelemetryNode : public Node {
 public:
  explicit TelemetryNode(Stage& stage) : _agent(device(stage)) {
    name = "TelemetryAgent";
    updates(true);
    run_while_paused(true);
    stage.on_focus_lost.connect(*this, [this] { _agent.pause(); });
  }
  void update(double dt) override { _agent.frame(dt); }

 private:
  TelemetryAgent _agent;
};

class SteamAgent : public Node {
 public:
  SteamAgent() {
    name = "SteamAgent";
    updates(true);
    run_while_paused(true);
    if (SteamPlatform::should_start()) SteamPlatform::instance()->start();
  }
  void update(double dt) override { SteamPlatform::instance()->run_callbacks(); }
};

}  // namespace

void install_platform_agents(Stage& stage) {
  stage.root().add<TelemetryNode>(stage);
  stage.root().add<SteamAgent>();
}

}  // namespace qm
