// Factors of matrices. Each answer ends with a flag: whether the iteration has converged.
#pragma once

#include "codes/action.h"

namespace zalvor {

action mat_svd_ibeam();   // U S V, where ⍵ is U+.×S+.×⍉+V; the diagonal of S is in no order and of any sign
action mat_eigen_ibeam(); // the eigenvalues, and a matrix with their vectors as its columns

} // namespace zalvor
