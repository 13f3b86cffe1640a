/*
 * Fills an array with random samples from a named distribution. The right argument holds the name
 * and the shape of the result, the left one the parameters. dist_sample looks up the row of the
 * name in a constant table, makes the result in reg.result, checks the parameters against the row
 * and then calls the row's sampler once for each element. All draws of a call come from one
 * random_draws object, whose keep() is called after the last sample.
 */
#include "system/distributions/random_dist.h"

#include "codes/messages/general_messages.h"
#include "memory/heap/long_work.h"
#include "memory/values/chars.h"
#include "memory/values/pockutil.h"
#include "system/distributions/dist_math.h"
#include "system/distributions/samplers.h"

#include <cmath>

namespace zalvor {

namespace {

using sampler = double (*)(random_draws& from, double first, double second);

// One row of the table. `allows` and `sample` are null in rows without parameters, so
// dist_parse_request has to refuse those before either is called.
struct distribution {
    std::u16string_view name;
    unsigned parameters = 0; // 0: it is known, but not implemented
    std::uint32_t message = 0;
    bool (*allows)(double first, double second) = nullptr;
    sampler sample = nullptr;
    // Takes over `message` unless a row gives its own, so it must be declared after it. Only Beta
    // does.
    std::uint32_t length_message = message;
};

// Gives a sampler of one parameter the signature that the table needs. The sampler is a template
// argument, so each instance is a plain function whose address fits `sampler`.
template <double (*Sample)(random_draws&, double)> double of_one(random_draws& from, double x, double) {
    return Sample(from, x);
}

// These tests see finite numbers only, since parameters_of refuses the others first.
bool first_not_negative(double a, double) { return a >= 0; }
bool second_not_negative(double, double b) { return b >= 0; }
bool both_above_epsilon(double a, double b) { return a >= dist_epsilon && b >= dist_epsilon; }
bool is_probability(double p) { return p >= 0 && p <= 1; }

// Some rows rest on the gamma sampler: Chi Squared with 5 degrees is a gamma with shape 2.5 and
// scale 2, and Inverse Gamma is the reciprocal of a gamma with scale 1 / rate. Rows with one
// parameter ignore the second. A row with just a name is found but ends in a nonce error, unlike
// an unknown name, which is a domain error.
constexpr distribution dist_name_table[] = {
    {u"Uniform", 2, why::numeric_interval_expected, [](double low, double high) { return high > low; },
     [](random_draws& from, double low, double high) { return low + from.fraction() * (high - low); }},
    {u"Beta", 2, why::beta_parameters_must_be_positive, [](double a, double b) { return a > 0 && b > 0; },
     dist_beta_draws, why::beta_needs_two_numbers},
    {u"Dirichlet"},
    {u"Bernoulli", 1, why::bernoulli_needs_probability, [](double p, double) { return is_probability(p); },
     of_one<dist_rbern>},
    {u"Binomial", 2, why::binomial_needs_trials_and_probability,
     [](double trials, double p) { return acc_float_to_int32(trials) >= 0 && is_probability(p); },
     [](random_draws& from, double trials, double p) { return dist_rbinom(from, std::round(trials), p); }},
    {u"Cauchy", 2, why::cauchy_needs_location_and_scale, [](double, double scale) { return scale > 0; }, dist_rcauchy},
    {u"Chi Squared", 1, why::chi_squared_needs_degree_of_freedom, first_not_negative,
     [](random_draws& from, double degrees, double) { return dist_rgamma(from, degrees / 2, 2); }},
    {u"Exponential", 1, why::exponential_needs_rate, first_not_negative, of_one<dist_rexp>},
    {u"F", 2, why::f_distribution_needs_two_positive_numbers, both_above_epsilon, dist_rf},
    {u"Gamma", 2, why::gamma_needs_two_numbers,
     [](double shape, double scale) { return shape >= 0 && scale >= dist_epsilon; }, dist_rgamma},
    {u"Inverse Gamma", 2, why::inverse_gamma_needs_two_numbers,
     [](double shape, double rate) { return shape >= 0 && rate >= 0; },
     [](random_draws& from, double shape, double rate) { return 1 / dist_rgamma(from, shape, 1 / rate); }},
    {u"Laplace", 2, why::laplace_needs_location_and_scale, second_not_negative, dist_rlaplace},
    {u"Logistic", 2, why::logistic_needs_location_and_scale, second_not_negative, dist_rlogis},
    {u"Log Normal", 2, why::log_normal_needs_location_and_scale, second_not_negative, dist_rlnorm},
    {u"Normal", 2, why::normal_needs_location_and_scale, second_not_negative, dist_rnorm},
    {u"Poisson", 1, why::poisson_needs_rate, first_not_negative, of_one<dist_rpois>},
    {u"Student T", 1, why::student_t_needs_degree_of_freedom,
     [](double degrees, double) { return degrees >= dist_epsilon; }, of_one<dist_rt>},
    {u"Weibull", 2, why::weibull_needs_two_positive_numbers, both_above_epsilon, dist_rweibull},
    {u"Wishart"},
    {u"Inverse Wishart"},
    {u"Multivariat Normal"},
};

constexpr auto wrong_request = why::distribution_name_and_shape_expected;

const distribution* dist_lookup_name(held name) { // null for an empty one
    if (!name.is_pocket() || !name->is_character())
        err_signal(err::domain, why::distribution_name_must_be_character_vector);
    if (name->rank() > 1) err_signal(err::rank, why::distribution_name_must_be_character_vector);
    // An empty name is no error yet; dist_parse_request refuses it once the shape has been
    // checked.
    if (name->item_count() == 0) return nullptr;
    for (const distribution& row : dist_name_table)
        if (rt_pocket_strcmp(name.get(), row.name) == 0) return &row;
    err_signal(err::domain, why::unknown_distribution);
}

// Reads the lengths of the axes. An empty vector of any type, so '' as well as ⍬, means a scalar
// result with one sample.
std::vector<word> shape_in(held item) {
    if (!item.is_pocket() || !item->is_array() || !(item->is_numeric() || item->item_count() == 0))
        err_signal(err::domain);
    if (item->rank() > 1) err_signal(err::rank);
    // Checked before the vector is made, so its size is at most max_rank.
    if (item->item_count() > max_rank) err_signal(err::limit, why::rank_of_result_would_exceed_maximum);
    std::vector<word> shape(item->item_count());
    // Returns before the reader is set up, since an empty item need not be numeric.
    if (shape.empty()) return shape;
    temp_entry lengths{pock_share(item)};
    local_acc in(lengths, value_type::unsigned64);
    // next() must step to an item before its value is read.
    for (word& length : shape) length = (in.next(), in.unsigned64);
    return shape;
}

// The order of the checks decides which error is seen: an unknown name comes before a bad shape,
// but a bad shape comes before an empty name or a distribution that isn't implemented.
const distribution& dist_parse_request() { // and makes the result
    pock_require_array(reg.right);
    // A simple array can't hold both a name and a shape, so it counts as an error of length.
    if (!reg.right->is_nested()) err_signal(err::length, wrong_request);
    if (reg.right->rank() != 1) err_signal(err::rank, wrong_request);
    if (reg.right->item_count() != 2) err_signal(err::length, wrong_request);
    const distribution* const named = dist_lookup_name(reg.right->items()[0]);
    const std::vector<word> shape = shape_in(reg.right->items()[1]);
    pock_new_shaped(reg.result, element_type::float64, unsigned(shape.size()), shape.data());
    if (!named) err_signal(err::domain, wrong_request);
    if (named->parameters == 0) err_signal(err::nonce, why::distribution_is_not_yet_implemented);
    return *named;
}

std::pair<double, double> parameters_of(const distribution& d) {
    pock_require_array(reg.left, d.message);
    if (!reg.left->is_numeric()) err_signal(err::domain, d.message);
    // A scalar has rank 0 and does for one parameter only: with two, 0 + 1 < 2 is a rank error. A
    // vector of one item is accepted for one parameter.
    if (reg.left->rank() > 1 || reg.left->rank() + 1 < d.parameters) err_signal(err::rank);
    if (reg.left->item_count() != d.parameters) err_signal(err::length, d.parameters == 1 ? 0 : d.length_message);
    local_acc in(reg.left, value_type::float64); // reads a single parameter twice
    const double first = (in.next(), in.float64), second = (in.next(), in.float64);
    // Finiteness is tested first, so `allows` never gets NaN or infinity. For a single parameter
    // `second` equals `first` and passes with it.
    if (!std::isfinite(first) || !std::isfinite(second) || !d.allows(first, second)) err_signal(err::domain, d.message);
    return {first, second};
}

} // namespace

action dist_sample() {
    // The right argument is checked in full before the left one, so its errors come first.
    const distribution& d = dist_parse_request();
    const auto [first, second] = parameters_of(d);
    random_draws from;
    // Runs over the elements of the result whatever its rank; a shape with a 0 in it gives no
    // samples.
    for (double& sample : pock_span<double>(reg.result.get())) {
        ws_work_on();
        sample = d.sample(from, first, second);
        // Allowed parameters can still lead out of range: for Uniform from ¯1e308 to 1e308, high -
        // low overflows to infinity.
        if (!std::isfinite(sample)) err_signal(err::domain);
    }
    // Reached only if each sample was finite, as an error leaves the function before it.
    from.keep();
    // The result is already in reg.result, so there is nothing to hand over.
    return action::act_none;
}

} // namespace zalvor
