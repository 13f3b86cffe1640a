// Every operation on a component file runs under a cf_lock. It keeps other processes out, brings the tie up to date
// with the file, completes an update that somebody left unfinished, and begins and ends transactions. What has not been
// committed when the lock goes is abandoned.
#pragma once

#include "files/component/engine/cf_file.h"

namespace zalvor {

enum class cf_lock_mode {
    read,
    write,
    // Reading and writing in work that is no part of any transaction.
    look,
    maintain,
};

class cf_lock {
  public:
    cf_lock(cf_tie_record& f, cf_lock_mode mode);
    ~cf_lock() { cf_unlock(); }
    cf_lock(const cf_lock&) = delete;

  private:
    void cf_update_lock(range_lock kind);
    void catch_up(bool may_write);
    void cf_unlock();
    cf_tie_record& f;
};

bool cf_lock_byte(const cf_tie_record& f, cf_lock_role role, range_lock kind); // false: somebody else has it

// While an identifier is set, the files that support transactions keep the state from before their first update.
inline std::uint64_t cf_transaction_id = 0;
inline bool cf_in_transaction(const cf_tie_record& f) { return cf_transaction_id != 0 && !f.outside_transaction; }

} // namespace zalvor
