// One sample of each distribution, from draws of ⎕RL's generator. The parameters have been checked.
#pragma once

#include "spaces/sysvars/random.h"

namespace zalvor {

double dist_beta_draws(random_draws& from, double a, double b);
double dist_rbern(random_draws& from, double p);
double dist_rbinom(random_draws& from, double trials, double p);
double dist_rcauchy(random_draws& from, double location, double scale);
double dist_rexp(random_draws& from, double rate);
double dist_rf(random_draws& from, double d1, double d2);
double dist_rgamma(random_draws& from, double shape, double scale);
double dist_rlaplace(random_draws& from, double location, double scale);
double dist_rlogis(random_draws& from, double location, double scale);
double dist_rlnorm(random_draws& from, double mean, double deviation); // of the logarithm
double dist_rnorm(random_draws& from, double mean, double deviation);
double dist_rpois(random_draws& from, double rate);
double dist_rt(random_draws& from, double degrees);
double dist_rweibull(random_draws& from, double shape, double scale);

} // namespace zalvor
