// What is in ⎕SE when the user has saved no session: menus, tools and status fields, made by a script. They are
// ordinary objects, which users change and save.
#pragma once

namespace zalvor {

void sess_create_session_object(); // ⎕SE gets them unless it has a menu bar

} // namespace zalvor
