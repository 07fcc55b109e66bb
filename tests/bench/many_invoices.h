/*
 * Fills the two invoice tables straight through SQL, without the issuing code, and commits once at
 * the end. Apart from one random column, the values follow from the row index and the arguments,
 * so repeated runs measure like data.
 */
#pragma once

#include "runtime/database/transaction.h"

#include <gtest/gtest.h>

/// Puts made-up invoices with two fee items each into the database, evenly over some days; the disk knows none of them.
/// They have the code 1100131730 and numbers from 1; one in 50 is voided, one in 100 negative.
inline void add_many_invoices(int count, const QDate &first_day, int days, int parties = 4000)
{
    // Integer division spreads the days: with 500,000 rows over 3650 days, i = 137 gives 500,050 /
    // 500,000 = 1, the second day. Amounts count ten-thousandths: i = 0 gives net 10,000,000, tax
    // 1,100,000 and total 11,100,000. The recursion yields row 0 whatever the count, so count must
    // be at least 1.
    EXPECT_TRUE(rt::sqlca.execute(R"(
        WITH RECURSIVE n(i) AS (SELECT 0 UNION ALL SELECT i + 1 FROM n WHERE i + 1 < ?1),
        made AS (SELECT i, date(?2, (i * ?3 / ?1) || ' days') AS day, i * 7919 % ?4 AS a, i * 104729 % ?4 AS b,
                        (1000 + i % 9000) * iif(i % 100 = 7, -10000, 10000) AS net, i % 50 = 3 AS voided FROM n)
        INSERT INTO t09fpmx SELECT '1100131730', printf('%08d', i + 1), '660000000001', day || ' 00:00:00.000000',
            printf('%s %02d:%02d:00.000000', day, 8 + i % 10, i % 60), hex(randomblob(72)),
            '示范商贸有限公司' || a, printf('1101080%08d', a), '示范商贸有限公司' || b, printf('1101080%08d', b),
            '示范商贸有限公司' || a, printf('1101080%08d', a), '示范货物运输有限公司', '110108123456789',
            '示范货物运输有限公司', '110108123456789', '示范区国家税务局', '110108000', '', '', '', '北京－上海', '建材', '',
            0, 0, net, 110000, net * 11 / 100, net * 111 / 100, '京A12345', '10', '', '王五', '王五', '王五', '', '',
            '1', iif(voided, '1', iif(net < 0, '2', '0')), '1', '1',
            iif(voided, day || ' 00:00:00.000000', NULL), iif(voided, day || ' 18:00:00.000000', NULL), iif(voided, '王五', ''),
            '', '', '0'
        FROM made)",
                                  count, first_day.toString("yyyy-MM-dd"), days, parties));
    // Reads the whole of t09fpmx, so invoices that were there before would get two more items
    // each.
    EXPECT_TRUE(rt::sqlca.execute("INSERT INTO t09fpmxqtxm1 (jddm, jdhm, xh, xmmc, sjje, sfhs, bhsje) "
                                  "SELECT jddm, jdhm, xh, xmmc, abs(hjje) / 2, '0', abs(hjje) / 2 "
                                  "FROM t09fpmx CROSS JOIN (SELECT 1 AS xh, '运费' AS xmmc UNION ALL SELECT 2, '装卸费')"));
    // Other connections, such as that of the plain reading, see the rows only after this.
    EXPECT_TRUE(rt::sqlca.commit());
}
