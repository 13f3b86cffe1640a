// Qt's own dialogs, shown without a loop of their own.
#pragma once

#include "platform/qt/qt_values.h"

class QFileDialog;
class QMessageBox;
class QWidget;

namespace zalvor::qt {

// These are for all boxes, also those that another box or a page opens.
void take_no_unseen_answers(QMessageBox& box); // see unseen_question.h
// Qt's file box deletes whole folders for good after a Delete and a "Yes", and moves what is dragged. Ours only choose.
void spare_files(QFileDialog& box);

dialog<box_choice> message_box(QWidget* owner, const message_box_plan& plan);
dialog<file_choice> file_box(QWidget* owner, const file_box_plan& plan);
dialog<font_choice> font_box(QWidget* owner, const font_choice& first, font_filter offered);
dialog<print_choice> print_box(QWidget* owner, const print_choice& first);
dialog<colour> colour_box(QWidget* owner, colour first, shared_colours own);

} // namespace zalvor::qt
