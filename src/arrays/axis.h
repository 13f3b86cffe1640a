// The axis register: what stands in f[k].
#pragma once

namespace zalvor {

unsigned prim_axis_single(unsigned rank, bool last); // below rank; without an axis the last one or the first

} // namespace zalvor
