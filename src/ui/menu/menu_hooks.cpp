/*
 * Hands mode and code to the online hook, if one is set, before opening the online scene.
 */
#include "ui/menu/menu_hooks.h"

#include "platform/auth_service.h"
#include "ui/toolkit/screen.h"

namespace qm {

void MenuHooks::play_online(Screen& from, std::string_view mode, std::string_view code) {
  if (prepare_online) prepare_online(std::string(mode), std::string(code));
  from.go(AuthService::ONLINE_SCENE);
}

}  // namespace qm
