/*
 * Keeps the number of the active document in the native data of its MDIClient. It stays 0 until a
 * document is noted, and an object of another class also reads as 0.
 */
#include "gui/objects/document_links.h"

namespace zalvor {

namespace {

struct active_document {
    object_number number = 0;
};

} // namespace

object_number gui_mdi_active_child(object_number client) {
    return gui_is(client, gui_class::mdi_client) ? gui_native<active_document>(client).number : 0;
}

void gui_mdi_note_active_child(object_number client, object_number document) {
    gui_native<active_document>(client).number = document;
}

} // namespace zalvor
