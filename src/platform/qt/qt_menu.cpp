/*
 * Shows menu models as Qt menus, in a window's bar or popped up by themselves, and reports to the
 * owning window what the user does with them. `fill` turns a model's items into actions, and an
 * item with a submenu carries a menu that fills itself whenever it is about to show. Opening,
 * highlighting, choosing and closing go to the owner as messages, some told at once and others
 * posted for later. A menu's parent, be it a bar, another menu or nothing, decides how it is
 * placed and which of these it reports.
 */
#include "platform/qt/qt_menu.h"

#include "platform/qt/drawing/qt_font.h"
#include "platform/qt/drawing/qt_look.h"
#include "platform/qt/qt_input.h"

#include <QActionGroup>
#include <QApplication>
#include <QKeyEvent>
#include <QMenuBar>
#include <QPainter>
#include <QScreen>
#include <QStyle>

namespace zalvor::qt {

namespace {

void fill(QWidget& list, window_id owner, const menu& model);
bool has_mnemonic(const QAction& action, char32_t wanted);

class live_menu final : public QMenu {
  public:
    live_menu(window_id owner, QWidget* parent) : QMenu(parent), owner(owner) {
        connect(this, &QMenu::aboutToShow, this, [this] {
            take_shade();
            open();
        });
        // Qt hides a menu before it tells what was chosen.
        if (!dynamic_cast<live_menu*>(parent))
            connect(this, &QMenu::aboutToHide, this, [this] { closed(); }, Qt::QueuedConnection);
    }

    menu model;
    // Set by `pop_up_menu`, which has to fill the list early to know its width. `open` then clears
    // it and neither tells the owner nor fills again.
    bool filled = false; // already, for this time
    // Tells `pop_up_menu` that this one may be deleted.
    bool has_closed = false;
    int wanted_top = 0; // of one that pops up by itself

    // Qt begins a column only where the screen ends. So each is filled up to there with a blank entry, and the menu is
    // cut off below its real ones.
    void break_columns() {
        constexpr int slack = 8; // for the frame, and less than an entry
        const bool has_columns = std::ranges::any_of(model->items, &menu_item::ends_column);
        // QMenu asks its style anew on this event, so it is sent only when the property has really
        // changed.
        if (has_columns != property(columns_property).toBool()) {
            setProperty(columns_property, has_columns);
            QEvent restyled(QEvent::StyleChange);
            changeEvent(&restyled);
        }
        tallest_column = 0;
        if (!has_columns) return;
        int column = 0;
        for (std::size_t i = 0; i < model->items.size(); ++i) {
            // Actions and items match by index because `fill` has run just before. Any left over
            // from a longer model come after them.
            QAction* const entry = actions()[qsizetype(i)];
            // The entry that ends a column becomes its filler. With 1080 pixels of room and 200
            // taken by the entries above, it gets 1080 - 8 - 200 = 872, and the count starts again
            // from 0.
            if (model->items[i].ends_column)
                make_filler(*entry, room().height() - slack - std::exchange(column, 0));
            else
                tallest_column = std::max(tallest_column, column += actionGeometry(entry).height());
        }
    }

    QSize sizeHint() const override {
        // The rim is there above and below: a tallest column of 40 and a rim of 3 give a height of
        // 46. The fillers reach beyond that and are cut off.
        const int rim = style()->pixelMetric(QStyle::PM_MenuPanelWidth) + style()->pixelMetric(QStyle::PM_MenuVMargin);
        const QSize whole = QMenu::sizeHint();
        return tallest_column > 0 ? whole.boundedTo({whole.width(), tallest_column + 2 * rim}) : whole;
    }

  private:
    const window_id owner;
    int tallest_column = 0; // 0: it has only one

    void take_shade() { // of the window that it belongs to or comes up over
        if (const QWidget* const below = parentWidget() ? parentWidget() : QApplication::activeWindow())
            setPalette(below->window()->palette());
    }

    QRect room() const { return screen()->availableGeometry(); }

    static void make_filler(QAction& entry, int height) {
        // `show` sets all three again at the next filling, so the action can serve as an ordinary
        // entry later.
        entry.setSeparator(false);
        entry.setEnabled(false);
        entry.setText(filler_mark + QString::number(std::max(1, height)));
    }

    void showEvent(QShowEvent*) override { // Qt puts columns at the top of the screen
        // With the room's bottom at 1079, a menu 400 high that belongs at 900 moves up to 679. The
        // outer maximum wins for one that is too tall, so its top stays on the screen.
        if (tallest_column > 0) move(x(), std::max(room().top(), std::min(usual_top(), room().bottom() - height())));
    }

    // Just below the bar, level with the entry that opened it, or where `pop_up_menu` was asked to
    // put it.
    int usual_top() const {
        if (const auto* const bar = qobject_cast<QMenuBar*>(parent()))
            return bar->mapToGlobal(QPoint(0, bar->height())).y();
        const auto* const above = qobject_cast<QMenu*>(parent());
        return above ? above->mapToGlobal(above->actionGeometry(above->activeAction()).topLeft()).y() : wanted_top;
    }

    void paintEvent(QPaintEvent* event) override {
        QMenu::paintEvent(event);
        QPainter painter(this);
        painter.setPen(qt_colour(system_colour::window_frame));
        // A filler is the last entry of its column, so its right edge is where the next column
        // begins.
        for (QAction* const entry : actions())
            if (const int right = actionGeometry(entry).right();
                entry->isVisible() && entry->text().startsWith(filler_mark))
                painter.drawLine(right, 0, right, height());
    }

    void keyPressEvent(QKeyEvent* event) override {
        const auto marks_turkish_i = [](const QAction* entry) {
            return entry->isVisible() && has_mnemonic(*entry, U'İ');
        };
        // Folding case does not make 'İ' match 'i', so QMenu would not find that entry. Played
        // again as 'İ', the press no longer passes this test.
        if (event->text() == "i" && std::ranges::any_of(actions(), marks_turkish_i))
            return void(play_key(*this, {key_of('I'), U"İ"}));
        const bool forwards = event->key() == Qt::Key_Right;
        const bool has_submenu = activeAction() && activeAction()->menu();
        // Right is reported where there is no submenu to enter, Left only from a menu without a
        // parent. QMenu still gets the key in either case.
        if (forwards ? !has_submenu : event->key() == Qt::Key_Left && !parent())
            post(owner, msg::menu_sideways{forwards});
        QMenu::keyPressEvent(event);
        // The bar would keep the keyboard, and open other menus in answer to what is typed next.
        if (auto* const bar = qobject_cast<QMenuBar*>(parent()); bar && event->key() == Qt::Key_Escape)
            play_key(*bar, {key::escape});
        // QMenu leaves a press unaccepted when it had no use for it.
        if (!event->isAccepted()) choose_by_latin_letter(*event);
    }

    // That of the key, when the typed one stands on no entry: Russian and Greek keyboards type none.
    void choose_by_latin_letter(const QKeyEvent& press) {
        constexpr QChar last_of_ascii(0x7F);
        const key code = code_of(press);
        const bool has_one = code >= key_of('A') && code <= key_of('Z');
        // Russian 'ф' on the A key is played again as "A". That is ASCII, so it cannot come back
        // here a second time.
        if (has_one && !press.text().isEmpty() && press.text().front() > last_of_ascii)
            play_key(*this, {code, {char32_t(code)}});
    }

    void mouseMoveEvent(QMouseEvent* event) override {
        tell_if_beside(*event);
        // The owner may have closed the menu in answer to the message.
        if (isVisible()) QMenu::mouseMoveEvent(event);
    }

    void mousePressEvent(QMouseEvent* event) override {
        // With this attribute Qt does not pass the press that closes a menu on to the widget
        // beneath. It is set at each press, from the owner's latest answer.
        setAttribute(Qt::WA_NoMouseReplay, tell_if_beside(*event));
        QMenu::mousePressEvent(event);
    }

    bool tell_if_beside(const QMouseEvent& event) { // true: a press there only closes the menu
        const QPoint at = event.globalPosition().toPoint();
        // A point in this menu or in one that led to it is not beside. The walk ends at a bar or
        // at no parent.
        for (const QWidget* list = this; qobject_cast<const QMenu*>(list); list = list->parentWidget())
            if (list->geometry().contains(at)) return false;
        msg::mouse_beside_menu mouse{from_qt(at), event.type() != QEvent::MouseMove};
        // The message is sent by address and answered before this returns, so the owner's
        // `only_closes` can be read from it.
        send_up({owner, &typeid(mouse), &mouse});
        return mouse.only_closes;
    }

    void open() {
        if (std::exchange(filled, false) || !model) return;
        tell(owner, msg::menu_opening{model});
        // Filled only after the owner was told, so that the entries show what the model holds by
        // then.
        fill(*this, owner, model);
        break_columns();
    }

    void closed() {
        has_closed = true;
        const auto* const bar = qobject_cast<QMenuBar*>(parent());
        // This runs later than the hiding. If the user has gone along the bar, the neighbouring
        // menu is visible by now, and the owner is not told of an end.
        const QMenu* const next = bar && bar->activeAction() ? bar->activeAction()->menu() : nullptr;
        if (!next || !next->isVisible()) post(owner, msg::menu_closed{});
    }
};

QIcon icon_of(const menu_item& item) {
    QIcon icon;
    if (item.picture) icon.addPixmap(QPixmap::fromImage(to_qt(item.picture)));
    if (item.picture && item.highlighted_picture)
        icon.addPixmap(QPixmap::fromImage(to_qt(item.highlighted_picture)), QIcon::Active);
    if (item.picture && item.disabled_picture)
        icon.addPixmap(QPixmap::fromImage(to_qt(item.disabled_picture)), QIcon::Disabled);
    return icon;
}

class live_item final : public QAction {
  public:
    live_item(window_id owner, QWidget& list) : QAction(&list), owner(owner), list(list) {
        connect(this, &QAction::triggered, this, [this] {
            // `id` is read when the entry is chosen and not when it is connected, since the same
            // action may stand for another item by then.
            if (!host->chosen_meanwhile(id)) post(this->owner, msg::menu_chosen{id});
        });
        connect(this, &QAction::hovered, this, [this] { tell(this->owner, msg::menu_highlighted{id}); });
    }

    // Each property is written even when the item lacks it, or a reused action would keep the font
    // or colours of its earlier item.
    void show(const menu_item& item) {
        id = item.id;
        setSeparator(item.separator);
        setText(to_qt(item.text));
        setEnabled(item.enabled);
        if (item.picture || !icon().isNull()) setIcon(icon_of(item)); // each time, a bar is laid out anew
        setFont(item.face ? typeface_of(item.face).face : QFont());
        setProperty(ink_property, item.ink ? QVariant(to_qt(*item.ink)) : QVariant());
        setProperty(ground_property, item.ground ? QVariant(to_qt(*item.ground)) : QVariant());
        setProperty(raised_property, item.raised);
        // Each round item has a group to itself, so checking one does not uncheck another.
        if (item.radio && !round_mark) round_mark = new QActionGroup(this);
        setActionGroup(item.radio ? round_mark : nullptr);
        setCheckable(item.checked);
        setChecked(item.checked);
        // The parent is the list and not this action: the menu tells by it whether it hangs from a
        // bar or from another menu. It is kept when the item loses its submenu, and only detached.
        if (item.submenu && !below) below = new live_menu(owner, &list);
        if (below) below->model = item.submenu;
        if (QMenu* const wanted = item.submenu ? below : nullptr; menu() != wanted) setMenu(wanted);
    }

  private:
    const window_id owner;
    QWidget& list;
    int id = 0;
    QActionGroup* round_mark = nullptr; // Qt draws one for a member of a group
    live_menu* below = nullptr;
};

// The actions are used again, and those left over only hidden: Qt may be in the middle of a call to one.
void fill(QWidget& list, window_id owner, const menu& model) {
    const std::size_t count = model ? model->items.size() : 0;
    for (std::size_t fresh = list.actions().size(); fresh < count; ++fresh) {
        auto* const item = new live_item(owner, list);
        item->show(model->items[fresh]); // a bar lays out all its items at each change of one that it has
        list.addAction(item);
    }
    std::size_t i = 0;
    // With five actions and three items, the last two are hidden. The cast needs a list whose
    // actions all come from here.
    for (QAction* const action : list.actions()) {
        action->setVisible(i < count);
        if (i < count) static_cast<live_item*>(action)->show(model->items[i++]);
    }
}

bool has_mnemonic(const QAction& action, char32_t wanted) {
    // A doubled "&&" is a plain ampersand and must go first: "Save && &Exit" has its mark before
    // the E. A mark at the very end counts for nothing.
    const QString text = action.text().remove("&&");
    const qsizetype mark = text.indexOf('&');
    return mark >= 0 && mark + 1 < text.size() &&
           QChar::toCaseFolded(char32_t(text[mark + 1].unicode())) == QChar::toCaseFolded(wanted);
}

class qt_menu_bar final : public menu_bar {
  public:
    // The frame owns the bar as its child, so nothing here deletes it.
    qt_menu_bar(window_id owner, QWidget* frame) : owner(owner), bar(new QMenuBar(frame)) {
        bar->setContextMenuPolicy(Qt::PreventContextMenu);
    }

    void set(const menu& model) override { fill(*bar, owner, model); }

    // Qt's bar would take its parent's whole width.
    void place(rect to) override {
        bar->setFixedSize(to_qt(to).size());
        bar->move(to_qt(to.corner()));
        // An empty place hides the bar, and `open` then refuses every mnemonic.
        bar->setVisible(!to.empty());
    }

    bool open(char32_t mnemonic) override {
        if (!bar->isVisible()) return false;
        // A Turkish 'İ' goes before a plain 'i'. The inner call has another letter, so it does not
        // repeat this.
        if (mnemonic == U'i' && open(U'İ')) return true;
        for (QAction* const action : bar->actions()) {
            if (!action->isVisible() || !action->isEnabled() || action->isSeparator()) continue;
            // 0 asks for the first usable entry that has a menu.
            if (mnemonic ? !has_mnemonic(*action, mnemonic) : !action->menu()) continue;
            if (QMenu* const below = action->menu()) {
                bar->setActiveAction(action);
                // Highlights the first entry, as for a menu opened from the keyboard.
                if (below->isVisible()) play_key(*below, {key::down});
            } else {
                action->trigger();
            }
            return true;
        }
        return false;
    }

  private:
    const window_id owner;
    QMenuBar* const bar;
};

} // namespace

std::unique_ptr<menu_bar> make_menu_bar(window_id owner, QWidget* frame) {
    return std::make_unique<qt_menu_bar>(owner, frame);
}

int menu_bar_height() {
    // Measured once, on a bar that is thrown away, so the QApplication must exist by the first
    // call.
    static const int height = [] {
        QMenuBar bar;
        bar.addAction("M");
        return bar.sizeHint().height();
    }();
    return height;
}

void pop_up_menu(window_id owner, const menu& shown, point on_screen, alignment across) {
    // Those that have closed are deleted here, and not while a handler of theirs may still run.
    static auto& earlier = *new std::vector<std::unique_ptr<live_menu>>;
    if (!called_from_qt()) std::erase_if(earlier, [](const auto& list) { return list->has_closed; });
    live_menu& list = *earlier.emplace_back(std::make_unique<live_menu>(owner, nullptr));
    fill(list, owner, list.model = shown);
    list.break_columns();
    // Before `popup`, which makes the menu call `open`.
    list.filled = true;
    list.wanted_top = on_screen.y;
    const int width = list.sizeHint().width();
    // For a width of 200 and a point at 500, the menu starts at 400 when centred and at 300 when
    // it ends there.
    if (across == alignment::centre) on_screen.x -= width / 2;
    if (across == alignment::end) on_screen.x -= width;
    list.popup(to_qt(on_screen));
    if (shown->highlights_first) play_key(list, {key::down});
}

} // namespace zalvor::qt
