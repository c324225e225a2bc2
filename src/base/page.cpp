/*
 * Keeps one replaceable function that runs scripts in the browser page. Builds without Emscripten
 * start with none, and run_in_page gives an empty text until use_page brings one.
 */
#include "base/page.h"

#include "base/json.h"
#include "base/platform.h"
#if defined(__EMSCRIPTEN__)
#include "base/browser.h"
#endif

namespace qm {

namespace {

PageScript usual_page() {
#if defined(__EMSCRIPTEN__)
  return [](const std::string& script) { return taken(qm_page_run(script.c_str())); };
#else
  return nullptr;
#endif
}

PageScript& page() {
  static PageScript used = [] {
    // Registered once, on first use. The lambda calls page() at a later reset, when the static is
    // ready.
    on_reset([] { page() = usual_page(); });
    return usual_page();
  }();
  return used;
}

}  // namespace

std::string run_in_page(const std::string& script) { return page() ? page()(script) : std::string(); }
void keep_page(bool wanted) { run_in_page(wanted ? "onbeforeunload = () => true" : "onbeforeunload = null"); }
std::string in_script(std::string_view text) { return write_json(Json(text)); }
void use_page(PageScript used) { page() = std::move(used); }
bool has_page() { return page() != nullptr; }

}  // namespace qm
