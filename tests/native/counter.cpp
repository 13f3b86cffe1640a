// A component for the tests of objects that programs give to each other.
#include "zalvor_component.h"

#include <cmath>
#include <thread>

// An interface that is only a table of functions: the three that begin every interface, then its own.
struct gauge {
    // Callers reach the functions by their position, so the order and the signatures are the
    // interface and must not change.
    struct table {
        std::int32_t (*query)(gauge*, const char*, void**);
        std::uint32_t (*hold)(gauge*), (*release)(gauge*);
        std::int32_t (*read)(gauge*);
        std::int32_t (*set)(gauge*, std::int32_t, std::int32_t* before);
        double (*half)(gauge*);
    };
    const table* functions;
    std::int32_t level = 5;
};
// One gauge serves the whole program. Hold and release return fixed numbers and count nothing, so
// releasing it never destroys it.
gauge the_gauge{[] {
    // Static, because the gauge keeps only a pointer to the table. The lambdas capture nothing,
    // which lets them become plain function pointers.
    static const gauge::table functions{
        [](gauge*, const char*, void** found) { return *found = nullptr, ZALVOR_E_NOINTERFACE; },
        [](gauge*) { return 2u; },
        [](gauge*) { return 1u; },
        [](gauge* g) { return g->level; },
        [](gauge* g, std::int32_t to, std::int32_t* before) {
            *before = g->level;
            // The old level goes out through before and the new one is returned: setting 8 on a
            // fresh gauge gives before 5 and result 8, after which half gives 4.
            return g->level = to;
        },
        [](gauge* g) { return g->level / 2.0; }};
    return &functions;
}()};

struct counter : zalvor::component<counter> {
    static constexpr const char* class_name = "acme.Counter";
    double total = 0;
    std::string name = "unnamed";
    std::vector<std::string> list{"one", "2", "three"};
    std::thread aside;

    // Puts a changed copy of the inherited method table in place, so that query also finds the
    // gauge. The copy is made once, by the first counter, and shared by all later ones; being
    // static, it outlives each of them.
    counter() {
        static const zalvor_methods with_gauge = [usual = *methods] {
            zalvor_methods all = usual;
            all.query = [](zalvor_object* of, const char* id, void** found) {
                const bool wants_gauge = std::string_view(id) == "{5A0C63B4-0000-4000-8000-000000000001}";
                // Every other identifier goes to the inherited query, so the usual interfaces are
                // still found.
                if (!wants_gauge) return query(of, id, found);
                *found = &the_gauge;
                return ZALVOR_S_OK;
            };
            return all;
        }();
        methods = &with_gauge;
    }

    // Total and name are changed before the event is raised, so listeners see the new values.
    // Without a note the name stays as it was.
    double add(double n, std::optional<std::string> note) {
        total += n;
        if (note) name = *note;
        raise(1, total, name);
        return total;
    }
    double limited(double n) {
        double limit = 100;
        // Passed by reference, so a listener's change arrives in the local variable. With n 150
        // the result is 100 if nobody changes the limit, and 150 if a listener sets 200.
        raise(2, n, std::ref(limit)); // whoever listens may set another
        return n < limit ? n : limit;
    }
    // Both parts keep the sign: -2.75 gives whole -2 and rest -0.75.
    void split(double x, double& whole, double& rest) { rest = std::modf(x, &whole); }
    std::vector<std::string> words(const std::vector<int>& lengths) {
        std::vector<std::string> all;
        for (const int n : lengths) all.emplace_back(std::size_t(n), '*');
        return all;
    }
    void fail() { throw zalvor::failure("out of order"); }
    // Only the total can be chosen. Name and list are those of a new counter, not copies of this
    // one's.
    zalvor::object twin(std::optional<double> begins) {
        const auto made = new counter;
        made->total = begins.value_or(0);
        return zalvor::object(made);
    }
    zalvor::object silent() { // a counter that tells nothing of its members
        const auto made = new counter;
        // Copied from a counter already constructed, so the query for the gauge is kept. Only the
        // object made here is pointed at this table; other counters go on telling their members.
        static const zalvor_methods untold = [usual = *made->methods] {
            zalvor_methods all = usual;
            all.types = [](zalvor_object*) -> const char* { return nullptr; };
            return all;
        }();
        made->methods = &untold;
        return zalvor::object(made);
    }
    void count_aside(int to, bool waits) { // on a thread of its own
        // Assigning to a std::thread that is still joinable ends the program, so an earlier run is
        // waited for first, even if this call is not to wait.
        if (aside.joinable()) aside.join();
        aside = std::thread([this, to] {
            for (int n = 1; n <= to; ++n) raise(1, double(n), name);
        });
        if (waits) aside.join();
    }
    double ask_aside(double n) { // that thread waits for the interpreter, and this one for it
        double limit = 0;
        // The references to n and limit hold because the join comes before this statement ends.
        std::thread([&] { limit = limited(n); }).join();
        return limit;
    }
    ~counter() {
        // A run that was not waited for still uses this object, so it must end before the members
        // go.
        if (aside.joinable()) aside.join();
    }
    // Compares identity, not contents: a twin with the same total is a different object.
    bool same(const zalvor::object& other) { return other.get() == this; }

    // Positions count from 1, and the check comes before the subtraction, so 0 cannot wrap to a
    // huge index. The reference points into list, which is how set_item changes the item itself.
    std::string& place(int at) {
        if (at < 1 || at > int(list.size())) throw zalvor::failure("no such item");
        return list[std::size_t(at - 1)];
    }
    std::string item(int at) { return place(at); }
    void set_item(int at, const std::string& text) { place(at) = text; }
    std::vector<std::string> items() { return list; }

    // Stands after the functions, since an initialiser of a static member can name only what the
    // class has declared before it. The strings after each function name its parameters in their
    // order.
    static constexpr auto members =
        std::tuple{zalvor::member("Add", &counter::add, "by", "note"),
                   zalvor::member("Total", &counter::total),
                   zalvor::member("Name", &counter::name),
                   zalvor::member("Split", &counter::split, "x", "whole", "rest"),
                   zalvor::member("Words", &counter::words, "lengths"),
                   zalvor::member("Fail", &counter::fail),
                   zalvor::member("Twin", &counter::twin, "begins"),
                   zalvor::member("Same", &counter::same, "other"),
                   zalvor::member("Limited", &counter::limited, "n"),
                   zalvor::default_property("Item", &counter::item, &counter::set_item, "at"),
                   zalvor::member("Silent", &counter::silent),
                   zalvor::member("CountAside", &counter::count_aside, "to", "waits"),
                   zalvor::member("AskAside", &counter::ask_aside, "n")};
    // The position here is the number given to raise, counted from 1: Changed is 1 and Limit is 2.
    // The double& matches the std::ref in limited.
    static constexpr auto events = std::tuple{zalvor::event<double, std::string>("Changed", "total", "name"),
                                              zalvor::event<double, double&>("Limit", "n", "limit")};
};
ZALVOR_COMPONENT(counter)
