console.log('PDV TRELVO');
