// A compiled and linked shader program: a fragment function of "shaders/" behind "shaders/common.glsl", with a vertex
// program. Call these functions while a GL context is current.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "scene/shader.h"

namespace qm {

class GlProgram {
 public:
  // For quads on the screen: attributes 0 position and w, 1 uv, 2 premultiplied color; uniforms `pixels`, the target's
  // size, and `shift`, added to all positions.
  static const char* const ON_SCREEN;

  // Compiled at the first call for this shader and vertex program; null (logged once) when it is missing or broken. A
  // vertex program passes on `vec2 uv` and `vec4 paint`, the premultiplied color.
  static const GlProgram* of(const Material& material, const char* vertex_program = ON_SCREEN);
  static bool is_late(const Material& material, bool cut);  // a web page's browser is still linking it
  // For 3D items, with "shaders/space.glsl" included. Any shader can be used there; a shader with "#include space" can
  // be used only there.
  static const GlProgram* in_space(const Material& material);
  static constexpr int WORLD_BLOCK = 0;  // binding of the uniform block with the world's camera and lights
  const GlProgram* cut_version() const;  // the same program for items that are clipped to a shape, see DrawList
  static const GlProgram* plain();       // picture times color
  static const GlProgram* flat();        // color alone
  static const GlProgram* bright();      // `plain` for colors above 1, clamped to white
  static const GlProgram* cover();       // writes alpha to every channel
  static void context_gone();            // drops all programs; they are compiled again when needed
  static void add_source(std::string_view name, std::string_view source);

  static void set_blend(Blend blend);  // for the next draw calls
  void use() const;
  int location(const char* uniform) const;
  // Sets the uniforms: the material's parameters, else the defaults in the source. Pictures take the texture units from
  // FIRST_UNIT on.
  void apply(const Material& material) const;
  static constexpr int PICTURE_UNIT = 0, SCREEN_UNIT = 1, CUT_UNIT = 2, FIRST_UNIT = 3;

  // What the source says about itself
  bool reads_screen() const { return _linked().screen >= 0; }
  bool moves(const Material& material) const;      // its picture changes with the time
  float slow() const { return _linked().slow; }    // above 0: highest frame rate of its picture when software draws
  float solid() const { return _linked().solid; }  // hides all below, except for an edge of this width; -1: nothing
  void set_time(double seconds) const;

 private:
  static const GlProgram* _built_in(const char* name, const char* source);
  static const GlProgram* _make(const std::string& name, const char* vertex_program,
                                const std::string& fragment_program);

  struct Parameter {
    std::string name;
    int location;
    unsigned type;
    int count;
    std::vector<float> usual;
  };
  // What is known after linking. Asking earlier waits for the linker.
  struct Linked {
    bool good = false;
    int time = -1, screen = -1;
    float slow = 0, solid = -1;
    std::vector<std::string> moved_by;  // the picture stands still while all these parameters are 0
    std::vector<Parameter> parameters;
    std::map<std::string, int, std::less<>> locations;
  };
  Linked& _linked() const {
    if (!_facts) _link();
    return *_facts;
  }
  void _link() const;
  void _read_parameters(const std::string& source) const;
  bool _is_linking() const;
  bool _is_broken() const { return _facts && !_facts->good; }

  unsigned _id = 0;
  std::string _name, _fragment_program;
  const char* _vertex_program = nullptr;
  mutable std::unique_ptr<Linked> _facts;
  mutable void* _link_fence = nullptr;  // signaled when linking in the background is over
};

}  // namespace qm
