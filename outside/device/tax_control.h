#pragma once

#include <QByteArray>

/// The device library of the tax-control disk and the transfer disk. Called on one thread; which disks are open
/// belongs to the process. Texts are GBK, replies are ASCII and empty unless the result is 0.
/// Results: 0 done, -1 refused (`GetLastErr` tells why), -2 no connection, -3 wrong argument.
/// Nothing was changed after a result other than 0 (but a PIN's count of tries), so a command may be sent again after -2.
namespace tax_control {

// --- Either disk; uctype: 0 tax-control disk, 1 transfer disk.
qint16 OpenDisk(qint16 uctype, QByteArray &sdiskserialnumber);
qint16 CloseDisk(qint16 uctype);
qint16 GetCurStatus(qint16 uctype, QByteArray &sstatus);
qint16 CheckPIN(qint16 uctype, const QByteArray &spwd);
qint16 ModifyPIN(qint16 uctype, const QByteArray &soldpwd, const QByteArray &snewpwd);
qint16 QuerySpace(qint16 uctype, QByteArray &sspace);
qint16 SelectTaxApp(qint16 uctype, qint16 bapptype);
qint16 QueryCurTaxApp(qint16 uctype, QByteArray &staxapp);
qint16 UpdateLoginInfo(qint16 uctype, qint16 bauthmode, const QByteArray &slogininfo);
qint16 GetDiskVersion(qint16 uctype, const QByteArray &sskdisknumber, QByteArray &sversion);
qint16 ReadManageData(qint16 uctype, qint16 btag, QByteArray &smanagedata);
qint16 GetExeResult(qint16 uctype, QByteArray &srespbuffer);
qint16 GetClock(qint16 uctype, QByteArray &sclock);
qint16 UpdateClock(qint16 uctype, qint16 bmode, const QByteArray &snsrsbh, const QByteArray &sclock);
qint16 QueryRTCKeyState(qint16 uctype, QByteArray &sstate);

/// The code of the latest result -1, until another replaces it.
void GetLastErr(QByteArray &serror);

// --- Tax-control disk.
qint16 SelectInvoType(qint16 binvotype);
qint16 QueryCurInvoType(QByteArray &sinvotype);
qint16 QueryAllInvoType(QByteArray &sinvotypes);
qint16 QueryCurInvoTemp(QByteArray &stemplate);
qint16 QueryInvoSection(QByteArray &srespbuffer);
qint16 GetInvoStatus(const QByteArray &sinvocode, const QByteArray &sinvonumber, QByteArray &sstatus);
qint16 QueryCurSum(QByteArray &srespbuffer);
qint16 QueryInvoUsed(const QByteArray &sstartdate, const QByteArray &senddate, QByteArray &sinvoinfo);

qint16 MakeoutInvo(qint16 binvotype, qint16 bdkflag, const QByteArray &sinvodetail, QByteArray &srespbuffer);
qint16 BlankoutInvo(const QByteArray &sinvoinfo);
qint16 ReadInvoDetailLength(qint16 bmode, const QByteArray &scondition, QByteArray &srespbuffer);
qint16 ReadInvoDetail(qint16 bmode, const QByteArray &scondition, QByteArray &srespbuffer);
qint16 QueryLastInvoDetail(QByteArray &srespbuffer);

qint16 GetSignature(const QByteArray &sdatestart, const QByteArray &sdateend, QByteArray &srespbuffer);
qint16 ReadRTCInvoice(qint16 bapptype, qint16 binvotype, QByteArray &srespbuffer);
qint16 WriteRTCInvoice(qint16 bauthmode, const QByteArray &sinvoinfo);
qint16 ReadLastDeclareDate(QByteArray &sdate);
qint16 SendCtlData(qint16 bauthmode, const QByteArray &sctldata, const QByteArray &sdate, const QByteArray &sfactor);
qint16 RecordInvo(qint16 bauthmode, const QByteArray &sinvoinfo);
qint16 SetRTCTime(const QByteArray &stime);

qint16 QuerySubUser(const QByteArray &ssubyhsbh);
qint16 WriteSKPDeclareData(const QByteArray &sdeclaredata);
qint16 ReadSKPDeclareIndex(qint16 bdatatype, QByteArray &sdeclareindex);
qint16 ReadSKPDeclareData(const QByteArray &scondition, QByteArray &sdeclaredata);

// --- Transfer disk.
qint16 WriteDeclareData(qint16 bdataflag, const QByteArray &sdeclaredata);
qint16 WriteCheckInvoDetail(const QByteArray &sinvodetail);
qint16 ReadDeclareData(qint16 bdatatype, const QByteArray &scondition, QByteArray &sdeclaredata);
qint16 ReadRTCDeclareData(const QByteArray &sskdisknumber, qint16 binvotype, QByteArray &srespbuffer);
qint16 ReadCtlData(const QByteArray &sskdisknumber, qint16 binvotype, QByteArray &srespbuffer);
qint16 ReadBuyInvoInfo(const QByteArray &sskdisknumber, qint16 binvotype, QByteArray &srespbuffer);
qint16 ReadLoginInfo(const QByteArray &sskdisknumber, qint16 binvotype, QByteArray &srespbuffer);
qint16 GetRTCTime(QByteArray &stime);

// --- Conversions, without a disk. Each reads back what its counterpart wrote.
void Asc2Hex(const QByteArray &ascii, qint32 len, QByteArray &hex); ///< exactly `len` digits, filled up with blanks
void Hex2Asc(const QByteArray &hex, QByteArray &ascii);
void Int2Hex(const QByteArray &deci, qint32 len, QByteArray &hex); ///< exactly `len` digits; "F" throughout when too large
void Hex2Int(const QByteArray &hex, QByteArray &deci);

} // namespace tax_control
