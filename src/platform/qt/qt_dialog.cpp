/*
 * Turns plans for message, file, font, colour and print boxes into Qt dialogs and hands back their
 * answers without blocking. Each of the last five functions builds its dialog, adjusts the widgets
 * inside, which the helpers look up by type or by Qt's object names, and passes it to `show`,
 * directly or through `show_for_consent`, together with a reader. `show` opens the dialog and
 * returns a state at once; when the dialog finishes, the reader takes the answer from its widgets
 * and the state is marked as ended. The state also holds the dialog, so dropping the state closes
 * the box. Where a lookup finds nothing, as in a desktop's own box, the helpers leave their change
 * out.
 */
#include "platform/qt/qt_dialog.h"

#include "platform/qt/desktop/qt_manager.h"
#include "platform/qt/drawing/qt_font.h"
#include "platform/qt/drawing/qt_look.h"
#include "platform/qt/keys/qt_list_keys.h"
#include "platform/qt/printing/qt_printer.h"
#include "platform/qt/qt_input.h"
#include "platform/qt/qt_surface.h"
#include "platform/qt/qt_window.h"
#include "platform/windows/desktop/unseen_question.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QCheckBox>
#include <QColorDialog>
#include <QComboBox>
#include <QCompleter>
#include <QCoreApplication>
#include <QFileDialog>
#include <QFileInfo>
#include <QFileSystemModel>
#include <QFontDialog>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLabel>
#include <QLayout>
#include <QLineEdit>
#include <QMessageBox>
#include <QPlainTextEdit>
#include <QPointer>
#include <QPrintDialog>
#include <QPrinter>
#include <QPushButton>
#include <QScreen>
#include <QScrollBar>
#include <QShortcut>
#include <QSplitter>
#include <QTimer>
#include <QTreeView>
#include <QWindow>

namespace zalvor::qt {

namespace {

// Held by the dialog's state, so the box lives no longer than somebody wants its answer.
// `listener` is the context object of the connections made in `show`: they end when it is
// destroyed.
struct shown_box {
    QPointer<QDialog> box; // it dies with its owner
    QObject listener;
    ~shown_box() {
        // Without an application object a widget can't be destroyed in an orderly way any more, so
        // a state that outlives it leaves the box alone.
        if (!box || !QCoreApplication::instance()) return;
        // Comes before the delete: otherwise `destroyed` would call `end`, which writes to the
        // state that is just being taken down.
        box->disconnect(&listener);
        delete box;
    }
};

// `read` gives the choice, or nothing, when the box has ended.
template <class Choice, class Reader> dialog<Choice> show(QDialog* box, Reader read) {
    const auto state = std::make_shared<dialog_state<Choice>>();
    const auto shown = std::make_shared<shown_box>();
    shown->box = box;
    state->shown = shown;
    // Runs up to twice, for `finished` and then for `destroyed`; the exchange lets the first
    // outcome stand. The state is captured as a plain pointer because it owns the box, whose
    // connections hold this lambda: a shared pointer here would make a ring that keeps itself
    // alive.
    const auto end = [outcome = state.get()](std::optional<Choice> choice) {
        if (!std::exchange(outcome->ended, true)) outcome->choice = std::move(choice);
        host->wake();
        stop_waiting();
    };
    // Has to be asked before the box shows and becomes the active window itself. The QPointer
    // turns null if that window is closed in the meantime.
    const QPointer<QWidget> before = active_or_awaited();
    // `read` runs inside the signal, while the box and its widgets still exist.
    QObject::connect(box, &QDialog::finished, &shown->listener, [=] {
        if (before) await_activation(*before);
        end(read());
    });
    // An owner that is destroyed takes the box with it, and no `finished` comes then. Whoever
    // waits still gets an end, without a choice; the widgets are half gone by now, so `read` is
    // not called.
    QObject::connect(box, &QObject::destroyed, &shown->listener, [=] { end({}); });
    // Qt applies the modality when the window is shown, so it is set first. The window handle used
    // below exists only once `show` has created the window.
    box->setWindowModality(Qt::ApplicationModal);
    box->show();
    QObject::connect(box->windowHandle(), &QWindow::visibleChanged, &shown->listener, [=](bool shows) {
        if (!shows && before) hand_keyboard_on(*box, *before);
    });
    return state;
}

// For boxes with an OK and a Cancel. Cancel, Escape and closing give no choice, and `read` isn't
// called for them, so a reader may also change things that should stay as they were after Cancel.
template <class Choice, class Reader> dialog<Choice> show_for_consent(QDialog* box, Reader read) {
    return show<Choice>(box, [=] { return box->result() == QDialog::Accepted ? std::optional(read()) : std::nullopt; });
}

// The enumerator's number is the index, so the table must keep the order of `box_icon`, and a new
// icon needs its entry here.
QMessageBox::Icon icon_of(box_icon icon) {
    constexpr QMessageBox::Icon icons[] = {QMessageBox::NoIcon, QMessageBox::Warning, QMessageBox::Information,
                                           QMessageBox::Question, QMessageBox::Critical};
    return icons[int(icon)];
}

// Qt finds the patterns in the last brackets. Here "*.*" would leave out the names without a point.
QString filter_text(const file_filter& filter) {
    // Qt separates patterns by spaces. "*.csv; *.txt" becomes "*.csv  *.txt", and skipping empty
    // parts removes the gap between the two spaces.
    QStringList patterns = to_qt(filter.patterns).replace(';', ' ').split(' ', Qt::SkipEmptyParts);
    for (QString& pattern : patterns)
        if (pattern == "*.*") pattern = "*";
    QString description = to_qt(filter.description);
    // Patterns that the description already repeats are cut, or they would show twice: "Tables
    // (*.csv;*.txt)" with "*.csv;*.txt" ends as "Tables (*.csv *.txt)".
    if (const QString same = "(" + to_qt(filter.patterns) + ")"; description.endsWith(same))
        description.chop(same.size());
    return description.trimmed() + " (" + patterns.join(' ') + ")";
}

// "*.zws;*.old" gives "zws". A name without an extension gets it before the box asks whether that file is to be
// replaced: whoever writes the file would add it afterwards.
QString usual_extension(const file_box_plan& plan) {
    // An empty result means that no extension is added. The first pattern of the first filter
    // decides, and all after its first point counts: "*.tar.gz" gives "tar.gz".
    if (!plan.ask_before_replacing || plan.filters.empty()) return {};
    return to_qt(plan.filters.front().patterns).section(';', 0, 0).section('.', 1);
}

// `must_exist` matters for the remaining purposes only. `any_name_box::accept` relies on this mode
// too: it refuses a missing file unless the mode is AnyFile.
QFileDialog::FileMode mode_of(const file_box_plan& plan) {
    switch (plan.purpose) {
    case file_purpose::open_several: return QFileDialog::ExistingFiles;
    case file_purpose::folder: return QFileDialog::Directory;
    default: return plan.must_exist ? QFileDialog::ExistingFile : QFileDialog::AnyFile;
    }
}

// Below the effects of a font box. Null: the desktop has brought a box of its own.
QComboBox* add_inks(QFontDialog& box, QColor first) {
    // The first check box serves as a landmark: its parent is the group of effects, whose layout
    // takes the label and the list at the end and so becomes responsible for deleting them.
    const auto* const effect = box.findChild<QCheckBox*>();
    if (!effect) return nullptr;
    auto* const inks = new QComboBox;
    const auto offer = [inks](const QString& name, QColor ink) {
        QPixmap swatch(inks->iconSize());
        swatch.fill(ink);
        inks->addItem(swatch, name, ink);
    };
    for (const char* const name : {"Black", "Maroon", "Green", "Olive", "Navy", "Purple", "Teal", "Grey", "Silver",
                                   "Red", "Lime", "Yellow", "Blue", "Fuchsia", "Aqua", "White"})
        offer(name, QColor(name));
    // A colour that is none of the sixteen gets an entry of its own at index 16, so the search
    // below finds an index and the box can give back the first colour unchanged.
    if (inks->findData(first) < 0) offer("Custom", first);
    const auto colour_sample = [inks, sample_box = &box] {
        if (QWidget* const sample = sample_box->findChild<QWidget*>("qt_fontDialog_sampleEdit"))
            set_colours(*sample, from_qt(inks->currentData().value<QColor>()), {});
    };
    inks->setCurrentIndex(inks->findData(first));
    // Called by hand, since the list isn't connected yet. Even if it were, the first entry became
    // current when it was added, so choosing index 0 would send no signal.
    colour_sample();
    QObject::connect(inks, &QComboBox::currentIndexChanged, inks, colour_sample);
    auto* const label = new QLabel("&Colour");
    label->setBuddy(inks);
    effect->parentWidget()->layout()->addWidget(label);
    effect->parentWidget()->layout()->addWidget(inks);
    return inks;
}

// When its letter is typed, Qt's own button answers only a moment later: the keys typed next could change the answer,
// or come before it.
template <class Button> class prompt final : public Button {
    using Button::Button;

    // `click` acts before this returns, so the answer is settled when the next key arrives. A
    // check box also takes the focus, as it stays on the screen after its letter. When two widgets
    // share a letter the shortcut is ambiguous: nothing is clicked here and Qt's own handling
    // follows.
    bool event(QEvent* event) override {
        const bool is_chosen =
            event->type() == QEvent::Shortcut && !static_cast<const QShortcutEvent*>(event)->isAmbiguous();
        if (is_chosen && this->isCheckable()) this->setFocus();
        if (is_chosen) this->click();
        return is_chosen || Button::event(event);
    }
};

QCheckBox* add_check_box(QFileDialog& box, const file_box_plan& plan) { // below all that the box has
    auto* const places = qobject_cast<QGridLayout*>(box.layout());
    // Null means no check box, which `file_box` reports as unchecked.
    if (plan.check_box.empty() || !places) return nullptr;
    auto* const check = new prompt<QCheckBox>(to_qt(plan.check_box), &box);
    check->setChecked(plan.checked);
    // `rowCount()` is the first row after those in use, and the check box spans all columns.
    places->addWidget(check, places->rowCount(), 0, 1, places->columnCount());
    return check;
}

void hide_name_field(QFileDialog& box) {
    for (const char* const name : {"fileNameLabel", "fileNameEdit"})
        if (QWidget* const part = box.findChild<QWidget*>(name)) part->hide();
    // The hidden field can't keep the keyboard, so the list of files gets it.
    if (QWidget* const names = box.findChild<QWidget*>("treeView")) names->setFocus();
}

// As Qt shows them, sizes, kinds and dates end in dots, and on a dense screen there is room for a few files only.
void show_details_whole(QFileDialog& box) {
    auto* const files = box.findChild<QTreeView*>("treeView");
    if (!files) return;                                                      // the desktop has brought a box of its own
    constexpr int visible_rows_only = 0, wide = 100, high = 26, places = 20; // characters and lines
    QHeaderView& columns = *files->header();
    // With precision 0 Qt measures just the rows in view, so a folder of many files doesn't make
    // each column measure them all.
    columns.setResizeContentsPrecision(visible_rows_only);
    columns.setSectionResizeMode(QHeaderView::ResizeToContents);
    // Set after the line for all columns, which it overrides for the first: names take the width
    // that the others leave.
    columns.setSectionResizeMode(0, QHeaderView::Stretch);
    // Sizes follow the font. Letters 8 pixels wide and lines of 17 ask for at least 800 by 442
    // pixels; the screen's free area is the limit.
    const int letter = box.fontMetrics().averageCharWidth();
    const QSize roomy = box.sizeHint().expandedTo({wide * letter, high * box.fontMetrics().lineSpacing()});
    box.resize(roomy.boundedTo(box.screen()->availableSize()));
    // 20 letters for the places at the left, the rest for the files. If the screen has cut the box
    // below `roomy`, the splitter shares its real width in the same proportion.
    if (auto* const panes = box.findChild<QSplitter*>("splitter"))
        panes->setSizes({places * letter, roomy.width() - places * letter});
}

// Qt leaves the title less room than most desktops take for the buttons beside it.
void make_room_for_title(QMessageBox& box) {
    constexpr int buttons_of_title = 120;
    QFont bold = box.font();
    bold.setBold(true);
    // A title of 400 pixels asks for 520. Half the screen is the most, so a very long title can't
    // stretch the box across it.
    const int width = std::min(QFontMetrics(bold).horizontalAdvance(box.windowTitle()) + buttons_of_title,
                               box.screen()->availableSize().width() / 2);
    // An empty item without height in a new last row: it forces the width of the grid and shows
    // nothing.
    if (auto* const places = qobject_cast<QGridLayout*>(box.layout()))
        places->addItem(new QSpacerItem(width, 0), places->rowCount(), 0, 1, places->columnCount());
}

// Qt's label would push the buttons off the screen, and cut a long word.
void let_long_text_scroll(QMessageBox& box) {
    constexpr double widest = 0.5, highest = 0.6; // of the screen
    auto* const label = box.findChild<QLabel*>("qt_msgbox_label");
    if (!label) return;
    const QSize screen = box.screen()->availableSize();
    // On a screen with 1920 by 1080 free pixels the text may take 960 by 648.
    const QSize most(int(widest * screen.width()), int(highest * screen.height()));
    const auto size_if = [&](Qt::TextFlag wrapped) {
        return label->fontMetrics()
            .boundingRect({{}, QSize(most.width(), QWIDGETSIZE_MAX)}, wrapped, box.text())
            .size();
    };
    // Breaks between words only, so a single word that is too long makes the result wider than
    // `most` and leads to the scrolling view as well. Text that fits keeps Qt's label.
    const QSize usual = size_if(Qt::TextWordWrap);
    if (usual.width() <= most.width() && usual.height() <= most.height()) return;
    auto* const view = new QPlainTextEdit(box.text());
    view->setReadOnly(true);
    // Otherwise Tab would stay in the view instead of going on to the buttons.
    view->setTabChangesFocus(true);
    view->setFrameShape(QFrame::NoFrame);
    view->viewport()->setAutoFillBackground(false);
    const int around = 2 * int(view->document()->documentMargin());
    const int bar = view->verticalScrollBar()->sizeHint().width();
    const int spare = 2 * label->fontMetrics().lineSpacing(); // the view breaks lines a little earlier
    // The view can break inside a word, so its height is measured that way, with two spare lines.
    // The width below has room for the scroll bar whether it shows or not.
    const int height = size_if(Qt::TextWrapAnywhere).height() + spare;
    view->setFixedSize(most.width() + around + bar, std::min(height, most.height()) + around);
    // `replaceWidget` hands back the old layout item, which is ours to delete. The label itself
    // remains a child that the message box still refers to, so it is hidden and not deleted.
    delete box.layout()->replaceWidget(label, view);
    label->hide();
}

// Qt cuts off what would make a box wider than 1000 pixels.
class whole_message_box final : public QMessageBox {
    using QMessageBox::QMessageBox;

    // A button answers to its letter without Alt: "&Yes" has the shortcut Alt+Y, and a plain Y is
    // compared as Alt+Y. Ctrl and Meta are left to Qt, so that Ctrl+C can still copy the text. For
    // a letter of another script, `code_of` supplies the key to compare.
    void keyPressEvent(QKeyEvent* press) override {
        const bool may_choose = !(press->modifiers() & (Qt::ControlModifier | Qt::MetaModifier));
        const int letter = is_of_another_script(*press) ? int(code_of(*press)) : press->key();
        for (QAbstractButton* const button : buttons())
            if (may_choose && button->shortcut() == QKeySequence(Qt::ALT | Qt::Key(letter))) return button->click();
        QMessageBox::keyPressEvent(press);
    }

    bool event(QEvent* event) override {
        // Qt sets its own size while it handles these events, so ours comes after. If the layout
        // needs 1300 pixels and Qt has allowed 1000, the box is widened to 1300 and placed again,
        // as it would otherwise grow to one side.
        const bool is_taken = QMessageBox::event(event);
        const bool has_new_size = event->type() == QEvent::Show || event->type() == QEvent::LayoutRequest;
        const int needed = has_new_size ? layout()->totalMinimumSize().width() : 0;
        if (needed > width()) {
            setFixedWidth(needed);
            adjustPosition(parentWidget());
        }
        return is_taken;
    }
};

// Below a typed file name Qt offers a list of names that begin like it. There Enter would only close the list: here it
// answers the box as well, unless one of the names is chosen. A key may reach the list even after it has closed, so all
// keys that the list gets are looked at, whether it shows or not.
class enter_beside_offers : public QObject {
    QPrintDialog& box_;
    QAbstractItemView& offers_;

  public:
    // The box is the parent, so this object goes when the box does.
    enter_beside_offers(QPrintDialog& box, QAbstractItemView& offers) : QObject(&box), box_(box), offers_(offers) {
        offers.installEventFilter(this);
    }
    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() != QEvent::KeyPress) return false;
        const int key = static_cast<QKeyEvent*>(event)->key();
        const bool chooses_offer = offers_.isVisible() && offers_.currentIndex().isValid();
        if ((key != Qt::Key_Return && key != Qt::Key_Enter) || chooses_offer) return false;
        offers_.hide();
        // Accepting waits until the key event is over, since the list is still in the middle of
        // delivering it. With the box as context nothing is called if it is gone by then.
        // Returning true keeps the key from the list.
        QTimer::singleShot(0, &box_, &QDialog::accept);
        return true;
    }
};

// A relative name is looked for in `folder`. "~/a.csv" becomes an absolute path in the home
// folder, for which QFileInfo disregards `folder`.
QFileInfo typed_file(const QDir& folder, const QString& typed) {
    return QFileInfo(folder, typed.startsWith('~') ? QDir::homePath() + typed.sliced(1) : typed);
}

// Qt takes quotation marks for those around several names. Unless they enclose all that is typed, it is one name: 27" x
// 30" frame.csv. What Qt does with one name when it is accepted is done for that here.
class any_name_box final : public QFileDialog {
    QString chosen_; // such a name, as a path

    QString name_with_marks() const {
        const auto* const field = findChild<QLineEdit*>("fileNameEdit");
        const QString typed = field ? field->text().trimmed() : QString();
        // `27" x 30" frame.csv` is returned as one name. `"a.csv" "b.csv"` begins and ends with a
        // mark, so the result is empty and Qt splits it. A name without marks gives an empty
        // result too.
        const bool are_around_all = typed.startsWith('"') && typed.endsWith('"');
        return typed.contains('"') && !are_around_all ? typed : QString();
    }
    bool may_replace(const QFileInfo& file) {
        // The class has no Q_OBJECT, so `tr` looks in QFileDialog's own translations. The text
        // must stay letter for letter as Qt has it to be found there.
        const QString question = tr("%1 already exists.\nDo you want to replace it?").arg(file.fileName());
        return QMessageBox::warning(this, windowTitle(), question, QMessageBox::Yes | QMessageBox::No,
                                    QMessageBox::No) == QMessageBox::Yes;
    }
    void accept() override {
        QString name = name_with_marks();
        // Forgets the name of an earlier attempt, or `chosen` would prefer it to what Qt selects
        // now.
        chosen_.clear();
        if (name.isEmpty()) return QFileDialog::accept();
        const QFileInfo folder = typed_file(directory(), name);
        // Tested before an extension is added: the name of a folder opens it, and the box stays.
        if (folder.isDir() && fileMode() != Directory) return setDirectory(folder.absoluteFilePath());
        // With "csv" as the suffix, `27" frame` becomes `27" frame.csv`; a name that has a point
        // is kept.
        if (!defaultSuffix().isEmpty() && !name.contains('.')) name += '.' + defaultSuffix();
        const QFileInfo file = typed_file(directory(), name);
        if (!file.exists() && fileMode() != AnyFile) {
            const QString told = tr("%1\nFile not found.\nPlease verify the correct file name was given.");
            return void(QMessageBox::warning(this, windowTitle(), told.arg(name)));
        }
        const bool asks = acceptMode() == AcceptSave && !testOption(DontConfirmOverwrite);
        if (asks && file.exists() && !may_replace(file)) return;
        // Must be set before accepting: `finished` comes from within `accept`, and the reader then
        // asks `chosen`. QDialog's version is called because QFileDialog's would read the
        // quotation marks again.
        chosen_ = file.absoluteFilePath();
        QDialog::accept();
    }

  public:
    using QFileDialog::QFileDialog;
    QStringList chosen() const { return chosen_.isEmpty() ? selectedFiles() : QStringList{chosen_}; }
};

// When another folder shows, the next name that is typed replaces the one in the field. If that was the folder's, which
// has led there, the name before it comes back.
void renew_name_in_each_folder(QFileDialog& box, QLineEdit& field) {
    const auto* const files = box.findChild<QFileSystemModel*>();
    if (!files) return;
    // `name` begins as what the field holds now, so the proposed name must be in it already. With
    // "report.csv" there, typing "archive" to enter that folder brings "report.csv" back; typing
    // "new.csv" and then clicking a folder keeps "new.csv". The typed text is judged against the
    // folder that was left, hence `folder` changes last.
    QObject::connect(files, &QFileSystemModel::rootPathChanged, &field,
                     [&field, folder = files->rootPath(), name = field.text()](const QString& now) mutable {
                         const QString typed = field.text();
                         const bool has_led_there = typed_file(folder, typed).isDir();
                         has_led_there ? field.setText(name) : void(name = typed);
                         field.selectAll();
                         folder = now;
                     });
}

// In a box for saving, what is typed is the file's name, wherever the keyboard is.
class typed_name : public QObject {
    QLineEdit& field_;

  public:
    // Watches the widgets that exist now. Line edits are left out: they take their text
    // themselves.
    typed_name(QFileDialog& box, QLineEdit& field) : QObject(&box), field_(field) {
        for (QWidget* const part : box.findChildren<QWidget*>())
            if (!qobject_cast<QLineEdit*>(part)) part->installEventFilter(this);
    }
    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() != QEvent::KeyPress) return false;
        auto& press = static_cast<QKeyEvent&>(*event);
        // Space is left to the widget that has the keyboard, where it presses a button or ticks a
        // check box.
        if (!types_text(press) || press.key() == Qt::Key_Space) return false;
        field_.setFocus();
        // The first letter replaces the whole name. It is passed to the field directly, so it
        // isn't lost; later keys arrive there by the focus and no longer come through this filter.
        field_.selectAll();
        return static_cast<QObject&>(field_).event(&press);
    }
};

// The session asks nothing by itself: it answers a command.
bool is_asked_for(const QMessageBox& box) {
    // A box without an owner, or with one that is no frame, counts as asked for only while the
    // host answers the user.
    const QWidget* const owner = box.parentWidget() ? box.parentWidget()->window() : nullptr;
    const auto* const frame = dynamic_cast<const frame_surface*>(owner);
    return host->answers_user() || (frame && !host->is_of_a_program(frame->id));
}

// Sits on the box and the widgets it has when this is made, so buttons must be added before. A
// paint event tells `question_` that the box shows; each key press is then put to it, and those it
// ignores go no further.
class seen_answers : public QObject {
    QMessageBox& box_;
    unseen_question question_;

    // Whoever presses an arrow once too often stays at the last button.
    bool is_at_end(const QObject& part, key pressed) const {
        // Places on the screen decide, not the order in the list. Up counts as left and down as
        // right: on the rightmost button no other has a greater x, so Right and Down are
        // swallowed; elsewhere they pass.
        const auto* const from = qobject_cast<const QPushButton*>(&part);
        const bool goes_back = pressed == key::left || pressed == key::up;
        if (!from || !(goes_back || pressed == key::right || pressed == key::down)) return false;
        return std::ranges::none_of(box_.buttons(), [=](const QAbstractButton* other) {
            return goes_back ? other->x() < from->x() : other->x() > from->x();
        });
    }

  public:
    explicit seen_answers(QMessageBox& box) : QObject(&box), box_(box), question_(is_asked_for(box)) {
        box.installEventFilter(this);
        for (QWidget* const part : box.findChildren<QWidget*>()) part->installEventFilter(this);
    }
    bool eventFilter(QObject* part, QEvent* event) override {
        if (event->type() == QEvent::Paint) question_.shows();
        if (event->type() != QEvent::KeyPress) return false;
        const msg::key_down press = press_of(*static_cast<QKeyEvent*>(event));
        return question_.ignores(press) || is_at_end(*part, press.code);
    }
};

void hear_enter_beside_offers(QPrintDialog& box) {
    auto* const file = box.findChild<QLineEdit*>("filename");
    if (file && file->completer()) new enter_beside_offers(box, *file->completer()->popup());
}

} // namespace

void take_no_unseen_answers(QMessageBox& box) { new seen_answers(box); }

// Choosing a file must not remove or move one. Three ways are closed: the Delete key, the entry in
// the menu, which also loses its connections, and dragging within the lists.
void spare_files(QFileDialog& box) {
    for (QShortcut* const key : box.findChildren<QShortcut*>())
        if (key->key() == QKeySequence(Qt::Key_Delete)) key->setEnabled(false);
    if (auto* const entry = box.findChild<QAction*>("qt_delete_action")) {
        entry->disconnect();
        entry->setVisible(false);
    }
    for (QAbstractItemView* const files : box.findChildren<QAbstractItemView*>())
        files->setDragDropMode(QAbstractItemView::NoDragDrop);
}

dialog<box_choice> message_box(QWidget* owner, const message_box_plan& plan) {
    auto* const box = new whole_message_box(icon_of(plan.icon), to_qt(plan.title), {}, QMessageBox::NoButton, owner);
    // Set before the text: by default Qt guesses the format, and a text with something like "<b>"
    // in it would be shown as markup.
    box->setTextFormat(Qt::PlainText);
    box->setText(to_qt(plan.text));
    if (!plan.check_box.empty()) box->setCheckBox(new prompt<QCheckBox>(to_qt(plan.check_box)));
    QList<QPushButton*> buttons;
    // All buttons get the same role, since the answer is the position in `buttons` and not the
    // role.
    for (const std::u32string& caption : plan.buttons) {
        buttons += new prompt<QPushButton>(to_qt(caption));
        box->addButton(buttons.last(), QMessageBox::AcceptRole);
    }
    // `value` gives null for an index outside the list, such as -1, and the box then has no such
    // button from the plan.
    box->setDefaultButton(buttons.value(plan.default_button));
    box->setEscapeButton(buttons.value(plan.escape_button));
    let_long_text_scroll(*box);
    make_room_for_title(*box);
    // Closing a box with a single button counts as pressing it. With three buttons and
    // `escape_button` 2 it gives 2; with -1 it gives no choice.
    const int when_closed = plan.buttons.size() == 1 ? 0 : plan.escape_button;
    // The pressed button counts and not the dialog's result code, which is why this doesn't go
    // through `show_for_consent`.
    return show<box_choice>(box, [=]() -> std::optional<box_choice> {
        const int pressed = box->clickedButton() ? int(buttons.indexOf(box->clickedButton())) : when_closed;
        if (pressed < 0) return {};
        return box_choice{pressed, box->checkBox() && box->checkBox()->isChecked()};
    });
}

dialog<file_choice> file_box(QWidget* owner, const file_box_plan& plan) {
    auto* const box =
        new any_name_box(owner, to_qt(plan.title), plan.folder.empty() ? QDir::currentPath() : to_qt(plan.folder));
    box->setAcceptMode(plan.purpose == file_purpose::save ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
    box->setFileMode(mode_of(plan));
    if (!plan.button.empty()) box->setLabelText(QFileDialog::Accept, to_qt(plan.button));
    box->setOption(QFileDialog::ShowDirsOnly, plan.purpose == file_purpose::folder);
    box->setOption(QFileDialog::DontConfirmOverwrite, !plan.ask_before_replacing);
    QStringList filters;
    for (const file_filter& filter : plan.filters) filters += filter_text(filter);
    if (!filters.isEmpty()) {
        // The reader below looks for the selected filter by its whole text, so the list must hold
        // Qt's wording of each filter, not ours.
        box->setNameFilters(filters);
        filters = box->nameFilters(); // as Qt has tidied them
        box->selectNameFilter(filters.value(plan.filter));
    }
    box->setDefaultSuffix(usual_extension(plan));
    show_details_whole(*box);
    if (!plan.name_field) hide_name_field(*box);
    if (!plan.name.empty()) box->selectFile(to_qt(plan.name));
    // Added before `typed_name` is made, which watches the widgets it finds at that moment.
    const QCheckBox* const check = add_check_box(*box, plan);
    if (auto* const field = box->findChild<QLineEdit*>("fileNameEdit"); field && plan.purpose != file_purpose::folder) {
        // Follows `selectFile`, whose name is the first to be remembered.
        renew_name_in_each_folder(*box, *field);
        if (plan.purpose == file_purpose::save) new typed_name(*box, *field);
    }
    // It may have asked whether a file is to be replaced. When both go at once, desktops lose track of the focus.
    if (owner) QObject::connect(box, &QDialog::accepted, owner, [owner] { owner->window()->activateWindow(); });
    // A selected filter that isn't in the list, as when there are none, gives -1 and is reported
    // as 0.
    return show_for_consent<file_choice>(box, [=] {
        file_choice choice{
            {}, std::max(0, int(filters.indexOf(box->selectedNameFilter()))), check && check->isChecked()};
        for (const QString& path : box->chosen()) choice.paths.push_back(from_qt(path));
        return choice;
    });
}

dialog<font_choice> font_box(QWidget* owner, const font_choice& first, font_filter offered) {
    QFont shown = qt_typeface(first).face;
    // A font set in pixels has the point size -1. QFontInfo tells the size of the font really
    // used, in whole points, which the box can show.
    shown.setPointSize(QFontInfo(shown).pointSize());
    shown.setStyleName(QFontInfo(shown).styleName()); // or the box takes the first of a family without a "Regular"
    auto* const box = new QFontDialog(owner);
    box->setOption(QFontDialog::MonospacedFonts, offered.fixed_only);
    box->setOption(QFontDialog::ScalableFonts, offered.scalable_only);
    box->setCurrentFont(shown);
    const QComboBox* const inks = add_inks(*box, to_qt(first.ink));
    return show_for_consent<font_choice>(box, [=] {
        // Without the list of inks the caller's colour is returned as it came.
        return font_choice{plan_of(box->currentFont()),
                           inks ? from_qt(inks->currentData().value<QColor>()) : first.ink};
    });
}

dialog<colour> colour_box(QWidget* owner, colour first, shared_colours own) {
    // Brought to the number of places Qt has; new ones are black. Qt keeps its custom colours for
    // the whole program, not for a box, so they are filled in before the box is made.
    if (own) own->resize(QColorDialog::customCount(), colours::black);
    for (int i = 0; own && i < std::ssize(*own); ++i) QColorDialog::setCustomColor(i, to_qt((*own)[i]));
    auto* const box = new QColorDialog(to_qt(first), owner);
    return show_for_consent<colour>(box, [=] {
        // Runs on acceptance only: after Cancel the caller's colours are unchanged, and the next
        // call writes them over Qt's.
        for (int i = 0; own && i < std::ssize(*own); ++i) (*own)[i] = from_qt(QColorDialog::customColor(i));
        return from_qt(box->currentColor());
    });
}

dialog<print_choice> print_box(QWidget* owner, const print_choice& first) {
    // The span is cast to Qt's numbers and back below, so both enumerations must agree.
    static_assert(int(print_span::selection) == QPrinter::Selection && int(print_span::pages) == QPrinter::PageRange);
    const auto printer = std::make_shared<QPrinter>();
    set_up(*printer, first.settings);
    auto* const box = new QPrintDialog(printer.get(), owner);
    QObject::connect(box, &QObject::destroyed, [printer] {}); // keeps it for as long as the box
    hear_enter_beside_offers(*box);
    // Without a highest page there is nothing to count by, so neither a range nor a selection is
    // offered.
    box->setOption(QPrintDialog::PrintPageRange, first.highest_page > 0);
    box->setOption(QPrintDialog::PrintSelection, first.highest_page > 0);
    if (first.highest_page > 0) {
        box->setMinMax(1, first.highest_page);
        box->setFromTo(first.first_page, first.last_page);
        box->setPrintRange(QPrintDialog::PrintRange(first.span));
    }
    return show_for_consent<print_choice>(box, [=] {
        // QPrinter says 0 when no range is set; the caller's pages are then returned. A range of 3
        // to 5 gives 3 and 5.
        const bool has_pages = printer->fromPage() > 0;
        return print_choice{settings_of(*printer, first.settings), print_span(printer->printRange()),
                            has_pages ? printer->fromPage() : first.first_page,
                            has_pages ? printer->toPage() : first.last_page, first.highest_page};
    });
}

} // namespace zalvor::qt
