#include "platform/qt/qt_dialog.h"

#include "platform/qt/printing/qt_printer.h"
#include "platform/qt/qt_font.h"

#include <QCheckBox>
#include <QColorDialog>
#include <QCoreApplication>
#include <QFileDialog>
#include <QFontDialog>
#include <QMessageBox>
#include <QPointer>
#include <QPrintDialog>
#include <QPrinter>
#include <QPushButton>

namespace zalvor::qt {

namespace {

struct shown_box {
    QPointer<QDialog> box; // it dies with its owner
    QObject listener;
    ~shown_box() {
        if (!box || !QCoreApplication::instance()) return;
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
    const auto end = [outcome = state.get()](std::optional<Choice> choice) {
        if (!std::exchange(outcome->ended, true)) outcome->choice = std::move(choice);
        host->wake();
        stop_waiting();
    };
    QObject::connect(box, &QDialog::finished, &shown->listener, [=] { end(read()); });
    QObject::connect(box, &QObject::destroyed, &shown->listener, [=] { end({}); });
    box->setWindowModality(Qt::ApplicationModal);
    box->show();
    return state;
}

template <class Choice, class Reader> dialog<Choice> show_for_consent(QDialog* box, Reader read) {
    return show<Choice>(box, [=] { return box->result() == QDialog::Accepted ? std::optional(read()) : std::nullopt; });
}

QMessageBox::Icon icon_of(box_icon icon) {
    constexpr QMessageBox::Icon icons[] = {QMessageBox::NoIcon, QMessageBox::Warning, QMessageBox::Information,
                                           QMessageBox::Question, QMessageBox::Critical};
    return icons[int(icon)];
}

// Qt finds the patterns in the last brackets. Here "*.*" would leave out the names without a point.
QString filter_text(const file_filter& filter) {
    QStringList patterns = to_qt(filter.patterns).replace(';', ' ').split(' ', Qt::SkipEmptyParts);
    for (QString& pattern : patterns)
        if (pattern == "*.*") pattern = "*";
    QString description = to_qt(filter.description);
    if (const QString same = "(" + to_qt(filter.patterns) + ")"; description.endsWith(same))
        description.chop(same.size());
    return description.trimmed() + " (" + patterns.join(' ') + ")";
}

QFileDialog::FileMode mode_of(const file_box_plan& plan) {
    switch (plan.purpose) {
    case file_purpose::open_several: return QFileDialog::ExistingFiles;
    case file_purpose::folder: return QFileDialog::Directory;
    default: return plan.must_exist ? QFileDialog::ExistingFile : QFileDialog::AnyFile;
    }
}

} // namespace

dialog<box_choice> message_box(QWidget* owner, const message_box_plan& plan) {
    auto* const box = new QMessageBox(icon_of(plan.icon), to_qt(plan.title), {}, QMessageBox::NoButton, owner);
    box->setTextFormat(Qt::PlainText);
    box->setText(to_qt(plan.text));
    if (!plan.check_box.empty()) box->setCheckBox(new QCheckBox(to_qt(plan.check_box)));
    QList<QPushButton*> buttons;
    for (const std::u32string& caption : plan.buttons)
        buttons += box->addButton(to_qt(caption), QMessageBox::AcceptRole);
    box->setDefaultButton(buttons.value(plan.default_button));
    box->setEscapeButton(buttons.value(plan.escape_button));
    return show<box_choice>(box, [=]() -> std::optional<box_choice> {
        const int pressed = int(buttons.indexOf(box->clickedButton()));
        if (pressed < 0) return {};
        return box_choice{pressed, box->checkBox() && box->checkBox()->isChecked()};
    });
}

dialog<file_choice> file_box(QWidget* owner, const file_box_plan& plan) {
    auto* const box =
        new QFileDialog(owner, to_qt(plan.title), plan.folder.empty() ? QDir::currentPath() : to_qt(plan.folder));
    box->setAcceptMode(plan.purpose == file_purpose::save ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
    box->setFileMode(mode_of(plan));
    box->setOption(QFileDialog::ShowDirsOnly, plan.purpose == file_purpose::folder);
    box->setOption(QFileDialog::DontConfirmOverwrite, !plan.ask_before_replacing);
    QStringList filters;
    for (const file_filter& filter : plan.filters) filters += filter_text(filter);
    if (!filters.isEmpty()) {
        box->setNameFilters(filters);
        filters = box->nameFilters(); // as Qt has tidied them
        box->selectNameFilter(filters.value(plan.filter));
    }
    if (!plan.name.empty()) box->selectFile(to_qt(plan.name));
    return show_for_consent<file_choice>(box, [=] {
        file_choice choice{{}, std::max(0, int(filters.indexOf(box->selectedNameFilter())))};
        for (const QString& path : box->selectedFiles()) choice.paths.push_back(from_qt(path));
        return choice;
    });
}

dialog<font_plan> font_box(QWidget* owner, const font_plan& first, bool fixed_only) {
    QFont shown = qt_typeface(first).face;
    shown.setPointSize(QFontInfo(shown).pointSize());
    shown.setStyleName(QFontInfo(shown).styleName()); // or the box takes the first of a family without a "Regular"
    auto* const box = new QFontDialog(owner);
    box->setOption(QFontDialog::MonospacedFonts, fixed_only);
    box->setCurrentFont(shown);
    return show_for_consent<font_plan>(box, [=] { return plan_of(box->currentFont()); });
}

dialog<colour> colour_box(QWidget* owner, colour first, shared_colours own) {
    if (own) own->resize(QColorDialog::customCount(), colours::black);
    for (int i = 0; own && i < std::ssize(*own); ++i) QColorDialog::setCustomColor(i, to_qt((*own)[i]));
    auto* const box = new QColorDialog(to_qt(first), owner);
    return show_for_consent<colour>(box, [=] {
        for (int i = 0; own && i < std::ssize(*own); ++i) (*own)[i] = from_qt(QColorDialog::customColor(i));
        return from_qt(box->currentColor());
    });
}

dialog<print_choice> print_box(QWidget* owner, const print_choice& first) {
    static_assert(int(print_span::selection) == QPrinter::Selection && int(print_span::pages) == QPrinter::PageRange);
    const auto printer = std::make_shared<QPrinter>();
    set_up(*printer, first.settings);
    auto* const box = new QPrintDialog(printer.get(), owner);
    QObject::connect(box, &QObject::destroyed, [printer] {}); // keeps it for as long as the box
    box->setOption(QPrintDialog::PrintPageRange, first.highest_page > 0);
    box->setOption(QPrintDialog::PrintSelection, first.highest_page > 0);
    if (first.highest_page > 0) {
        box->setMinMax(1, first.highest_page);
        box->setFromTo(first.first_page, first.last_page);
        box->setPrintRange(QPrintDialog::PrintRange(first.span));
    }
    return show_for_consent<print_choice>(box, [=] {
        const bool has_pages = printer->fromPage() > 0;
        return print_choice{settings_of(*printer, first.settings), print_span(printer->printRange()),
                            has_pages ? printer->fromPage() : first.first_page,
                            has_pages ? printer->toPage() : first.last_page, first.highest_page};
    });
}

} // namespace zalvor::qt
